/*
 * Checks which fields of a title metadata patch survive normalizing, and that null comes back when
 * none does.
 */
import { expect, it } from 'vitest';
import { normalizeTmdbMetadataPatch } from './xtream-details';

// 0, 1.5 and the year 2100 all fall outside the accepted numbers, and blank text counts as absent.
it.each([
  [
    { backdropUrl: ' /a.jpg ', tmdbId: 603, releaseYear: 1999, originalTitle: 'Matrix', isChecked: true },
    { backdropUrl: '/a.jpg', tmdbId: 603, releaseYear: 1999, originalTitle: 'Matrix', isChecked: true },
  ],
  [{ backdropUrl: ' ', tmdbId: 0, releaseYear: 2100, originalTitle: 'Matrix' }, { originalTitle: 'Matrix' }],
  [{ backdropUrl: null, tmdbId: 1.5 }, null],
  [undefined, null],
])('keeps of %j only %j', (patch, expected) => expect(normalizeTmdbMetadataPatch(patch)).toEqual(expected));
