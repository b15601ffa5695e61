/*
 * Compares the short and the download notation for the same sizes.
 */
import { expect, it } from 'vitest';
import { formatBytes, formatDownloadSize } from './byte-size';

// 10,200 bytes are about 9.96 KB: rounded to tenths that is 10, while below 10 a download keeps
// one decimal, "10.0".
it.each([
  [undefined, '0 B', '0 B'],
  [0, '0 B', '0 B'],
  [5, '5 B', '5.0 B'],
  [512, '512 B', '512 B'],
  [1536, '1.5 KB', '1.5 KB'],
  [10_200, '10 KB', '10.0 KB'],
  [1024 ** 2, '1 MB', '1.0 MB'],
  [15 * 1024 ** 2, '15 MB', '15 MB'],
  [1024 ** 3, '1 GB', '1.0 GB'],
  [2 ** 50, '1,048,576 GB', '1,024 TB'],
])('writes %s bytes as %s, or %s of a download', (bytes, short, download) => {
  expect([formatBytes(bytes), formatDownloadSize(bytes)]).toEqual([short, download]);
});
