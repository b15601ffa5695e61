/*
 * Runs each query through tokenizing and scoring against one fixed setting.
 */
import { expect, it } from 'vitest';
import { scoreSettingsEntry, tokenizeSettingsQuery } from './settings-search-score';

const texts = {
  label: 'Remote control port',
  keywords: ['remote', 'zapping', 'qr code'],
  context: ['Where phones find it: 10.0.0.1', 'Ferngesteuert über Wi-Fi'],
};

// 'control port' earns 24 for each word inside the label, and 8 because the phrase does not start
// it.
it.each([
  ['remote', 36 + 20],
  ['Remote  Control', 36 + 24 + 20],
  ['control port', 24 + 24 + 8],
  ['code', 12],
  ['pin', 6],
  ['ÜBER', 4],
  ['remote zebra', 0],
  ['  ', 0],
])('%j scores %i', (query, score) => {
  expect(scoreSettingsEntry(tokenizeSettingsQuery(query), texts)).toBe(score);
});
