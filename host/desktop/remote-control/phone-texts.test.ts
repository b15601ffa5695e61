/*
 * Checks that the first language both accepted and spoken wins, under the program's own codes, and
 * that unusable headers lead to English.
 */
import { expect, it } from 'vitest';
import { chooseLanguage } from './phone-texts.ts';

it.each([
  ['de-AT,de;q=0.9,en;q=0.8', 'de'],
  ['cs-CZ,cs;q=0.9,pl;q=0.5', 'pl'],
  ['zh-CN', 'zh'],
  ['zh-TW', 'zhtw'],
  ['zh-HK,en', 'zhtw'],
  ['be-BY', 'by'],
  ['ar-MA', 'ary'],
  ['ar-EG', 'ar'],
  ['../../package', 'en'],
  ['*', 'en'],
  ['', 'en'],
])('answers %s with %s', (accepted, language) => {
  expect(chooseLanguage(accepted, ['ar', 'ary', 'by', 'de', 'en', 'pl', 'zh', 'zhtw'])).toBe(language);
});
