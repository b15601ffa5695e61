/*
 * Trims the texts of a metadata patch, checks its numbers and drops what fails, so that the caller
 * gets either a patch with content or null.
 */
import type { TmdbMetadataPatch } from '~common/title-metadata';

type LoosePatch = { [Field in keyof TmdbMetadataPatch]: TmdbMetadataPatch[Field] | null };

/** Only the fields worth keeping; null when there is none. */
export function normalizeTmdbMetadataPatch(patch: LoosePatch | null | undefined): TmdbMetadataPatch | null {
  const { tmdbId, releaseYear } = patch ?? {};
  const backdropUrl = patch?.backdropUrl?.trim();
  const originalTitle = patch?.originalTitle?.trim();
  // Spreading undefined, false or an empty string adds no member, so a refused field is absent and
  // not present as undefined.
  const valid: TmdbMetadataPatch = {
    ...(backdropUrl && { backdropUrl }),
    ...(isIntegerWithin(tmdbId, 1, Infinity) && { tmdbId }),
    ...(isIntegerWithin(releaseYear, 1900, 2099) && { releaseYear }),
    ...(originalTitle && { originalTitle }),
  };
  // Comes before isChecked is added, so that a patch of { isChecked: true } alone gives null.
  if (Object.keys(valid).length === 0) return null;
  return { ...valid, ...(patch?.isChecked && { isChecked: true }) };
}

function isIntegerWithin(value: number | null | undefined, from: number, to: number): value is number {
  return Number.isInteger(value) && Number(value) >= from && Number(value) <= to;
}
