/*
 * Turns the stored guide lists into a form and back. Detected guides become rows with a tick,
 * manual ones text fields; on the way back the rows are split by their tick, and
 * normalizeEpgUrlSelection() makes the final lists.
 */
import { FormArray, FormControl, FormGroup } from '@angular/forms';
import { type EpgSourceLists, normalizeEpgUrlSelection } from '~common/playlists/epg-urls';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { createGuideControl } from '../forms/source-fields';

export type GuideSourcesForm = ReturnType<typeof buildGuideSourcesForm>;

/** The guides that a list names, to tick, and those that the user added, to type. */
export function buildGuideSourcesForm({
  detectedEpgUrls = [],
  epgUrls = [],
  manualEpgUrls = [],
}: PlaylistMeta) {
  // A detected guide that is missing from epgUrls starts unticked, and so counts as switched off
  // when the form is read.
  const toChoice = (url: string) =>
    new FormGroup({
      url: new FormControl(url, { nonNullable: true }),
      isUsed: new FormControl(epgUrls.includes(url), { nonNullable: true }),
    });
  return new FormGroup({
    detected: new FormArray(detectedEpgUrls.map(toChoice)),
    manual: new FormArray(manualEpgUrls.map((url) => createGuideControl(url))),
  });
}

/** The lists to store. */
export function readGuideSources(form: GuideSourcesForm): EpgSourceLists {
  const { detected, manual } = form.getRawValue();
  const urls = (choices: typeof detected): string[] => choices.map(({ url }) => url);
  // Each detected row goes into exactly one of the enabled and disabled lists: with a ticked and b
  // not, a is enabled, b is disabled, and both stay detected.
  return normalizeEpgUrlSelection({
    manualEpgUrls: manual,
    detectedEpgUrls: urls(detected),
    enabledEpgUrls: urls(detected.filter(({ isUsed }) => isUsed)),
    disabledEpgUrls: urls(detected.filter(({ isUsed }) => !isUsed)),
  });
}
