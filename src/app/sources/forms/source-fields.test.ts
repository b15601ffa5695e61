import { expect, it } from 'vitest';
import { completeAddress } from './source-fields';

it.each([
  ['example.com:8080', 'http://example.com:8080'],
  [' www.example.com/list.m3u?user=a ', 'http://www.example.com/list.m3u?user=a'],
  ['192.168.1.20/c/', 'http://192.168.1.20/c/'],
  ['localhost:8485', 'http://localhost:8485'],
  ['https://example.com', 'https://example.com'],
  ['HTTP://example.com', 'HTTP://example.com'],
  // Typing mistakes are for the user to mend.
  ['http//example.com', 'http//example.com'],
  ['http:/example.com', 'http:/example.com'],
  ['htp://example.com', 'htp://example.com'],
  ['hello', 'hello'],
  ['guide.xml.gz', 'guide.xml.gz'],
  ['example.com/guide.xml.gz', 'http://example.com/guide.xml.gz'],
  ['me@example.com', 'me@example.com'],
])('takes the address %j for %j', (typed, address) => {
  expect(completeAddress(typed)).toBe(address);
});
