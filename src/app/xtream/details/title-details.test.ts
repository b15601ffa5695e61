/*
 * Runs createXtreamTitleDetails against stubbed services and checks which name reaches the
 * metadata step.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import type { XtreamVodDetails, XtreamVodInfo } from '~common/portals/xtream-answers';
import { DataService } from '~/core/data/data.service';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { XtreamStore } from '../store/xtream.store';
import { createXtreamTitleDetails } from './title-details';

// The answers have a name, details without a name, and no details at all; the last two must fall
// back on otherName.
it.each<[string, XtreamVodInfo, string]>([
  ['its own', { info: { name: 'Heat' } }, 'Heat'],
  ['that of the list without a name of its own', { info: { plot: 'Two men.' } }, 'EN: Heat'],
  ['that of the list without any details', {}, 'EN: Heat'],
])('asks the metadata service for a title by a name: %s', async (_, answer, name) => {
  // Both values only have to be truthy: without a playlist no request starts, and without
  // credentials the loader throws.
  const store = { currentPlaylist: signal({}), credentials: signal({}) };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: DataService, useValue: {} },
      { provide: XtreamStore, useValue: store },
      { provide: TmdbEnrichmentService, useValue: { isEnabled: signal(true) } },
    ],
  });
  const { details } = TestBed.runInInjectionContext(() =>
    createXtreamTitleDetails<XtreamVodDetails, XtreamVodInfo>({
      xtreamId: () => 7,
      otherName: () => 'EN: Heat',
      ask: () => Promise.resolve(answer),
      // Writes the name it was given into director, so the result reveals what was asked for.
      enrich: (info) => Promise.resolve({ ...info, director: `of ${info.name}` }),
    }),
  );
  // Polls because two resources load in turn; until the second is done, details holds the
  // provider's bare answer.
  await expect.poll(details).toMatchObject({ info: { director: `of ${name}` } });
});
