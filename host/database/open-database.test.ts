import { readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { openGuide, openLibrary } from './open-database.ts';
import { newFolder } from './test-library.ts';

describe('opening the database', () => {
  const cases = {
    'a text file': {
      code: 'database-damaged',
      spoil: (path: string) => writeFileSync(path, 'not a database'),
    },
    'a file cut short': { code: 'database-damaged', spoil: (path: string) => truncateSync(path, 8192) },
    'a file with another beginning': {
      code: 'database-damaged',
      spoil: (path: string) => writeFileSync(path, readFileSync(path).fill(7, 0, 4096)),
    },
    'a file of a newer version': {
      code: 'database-newer',
      spoil(path: string) {
        const bytes = readFileSync(path);
        bytes.writeInt32BE(999, 60); // where the file keeps its user_version
        writeFileSync(path, bytes);
      },
    },
  };

  it.each(Object.entries(cases))('refuses %s and leaves it as it was', (_name, { code, spoil }) => {
    const folder = newFolder();
    const database = openLibrary(folder);
    database.run`INSERT INTO app_state VALUES ('key', 'value')`;
    database.close();
    const path = join(folder, 'tivox.sqlite');
    spoil(path);
    const before = readFileSync(path);

    expect(() => openLibrary(folder)).toThrow(
      expect.objectContaining({ code, message: expect.stringContaining(path) }),
    );
    expect(readFileSync(path).equals(before)).toBe(true);
    openGuide(folder).close();
  });
});
