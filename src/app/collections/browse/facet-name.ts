import { FACET_CODES, FACET_KINDS, type FacetKind, type FacetSelection } from '~common/channel-facets';
import { displayName } from '~/core/locale/formats';
import type { Translator } from '~/core/locale/translator';

/** What a value is called in the language of the interface. Qualities and brands are called the same everywhere. */
export function facetName(kind: FacetKind, value: string, translate: Translator): string {
  if (kind === 'genre') return translate(`WORKSPACE.BROWSE.GENRE_${value.toUpperCase()}`);
  const code = FACET_CODES[value];
  return code && (kind === 'language' || kind === 'region') ? displayName(code, kind, value) : value;
}

/** Such as "English · Sports". */
export function facetSelectionName(selection: FacetSelection, translate: Translator): string {
  return FACET_KINDS.flatMap((kind) => {
    const value = selection[kind];
    return value ? facetName(kind, value, translate) : [];
  }).join(' · ');
}
