/*
 * Checks the chips that describe a copy of a film, and the filter button in the menu of copies.
 * The chips are compared as plain strings, while the menu is rendered with a signal as its input,
 * so that the test can change the list under it and record which checks it asks for.
 */
import { outputBinding, inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import type { SourceTag, VodSourceEntry } from '../vod-source';
import { buildVodSourceDiffTags, buildVodSourceTags, type VodSourceTagChip } from './vod-source-chips';
import { VodSourcesMenuComponent } from './vod-sources-menu.component';

const copy = (id: string, fields: Partial<VodSourceEntry> = {}): VodSourceEntry => ({
  ...{ id, playlistId: id, playlistName: `List ${id}`, portalType: 'xtream', contentId: 1, rawTitle: 'Heat' },
  ...{ matchConfidence: 'exact', year: 2020, categoryLanguage: null },
  ...{ isActive: false, isPinned: false, isTried: false, probe: { status: 'idle' } },
  ...fields,
});
const tag = (value: string, provenance: SourceTag['provenance'] = 'api'): SourceTag => ({
  value,
  provenance,
});
/**
 * Of a translation key only the last part is kept, as in PROBE_OK.
 */
const textOf = ({ prefix = '', text, labelKey, suffix = '' }: VodSourceTagChip): string =>
  `${prefix}${text ?? labelKey?.split('.').pop()}${suffix}`;

it('marks what is only guessed, and says how fast a copy answered', () => {
  const checked = copy('a', {
    ...{ quality: tag('720p', 'parsed'), container: tag('mkv'), matchConfidence: 'fuzzy' },
    probe: { status: 'ok', latencyMs: 1234 },
  });
  // Codec and audio are unknown and get no chip. The tilde marks the parsed quality and the match
  // by title, and 1234 ms are rounded to 1.2s.
  const expected = ['Xtream', '~720p', 'mkv', '~MATCH_BY_TITLE· 2020', 'PROBE_OK· 1.2s'];
  expect(buildVodSourceTags(checked).map(textOf)).toEqual(expected);
});

it('names only the differences between copies in one playlist', () => {
  const primary = copy('a', { quality: tag('720p', 'parsed'), container: tag('mkv') });
  const other = copy('b', { quality: tag('720p'), container: tag('mp4'), codec: tag('HEVC') });
  // The quality is left out because both values are 720p, though one is only parsed. The match is
  // exact and nothing was checked, so no other chips follow.
  expect(buildVodSourceDiffTags(other, primary).map(textOf)).toEqual(['HEVC', 'mp4']);
});

it('checks everything for whoever wants only what is available, unless something was checked before', async () => {
  const sources = signal([copy('a'), copy('b'), copy('c')]);
  const asked: string[] = [];
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const menu = TestBed.createComponent(VodSourcesMenuComponent, {
    bindings: [
      inputBinding('sources', sources),
      outputBinding<string>('checkRequested', (id) => asked.push(id)),
    ],
  });
  await menu.whenStable();
  // No translations are provided, so the button shows its key.
  const button = Array.from(menu.nativeElement.querySelectorAll('button') as HTMLElement[]).find((one) =>
    one.textContent.includes('FILTER_AVAILABLE'),
  );
  button?.click();
  expect(asked).toEqual(['a', 'b', 'c']);
  // Switches the filter off again, which asks for nothing.
  button?.click();
  sources.set([copy('a', { probe: { status: 'fail' } }), copy('b')]);
  await menu.whenStable();
  button?.click();
  // The failed check of the first copy is enough to keep the menu from asking again, although the
  // second is still unchecked.
  expect(asked).toHaveLength(3);
});
