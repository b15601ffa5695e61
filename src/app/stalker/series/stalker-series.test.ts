import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerRow } from '../items/stalker-catalog-items';
import type { StalkerCatalogItem, StalkerSeason } from '../items/stalker-records';
import { StalkerSeries } from './stalker-series';

const itemOf = (more: object): StalkerCatalogItem =>
  ({
    id: '12',
    cmd: '/media/12.mpg',
    info: { name: 'Dark', movie_image: '' },
    ...more,
  }) as StalkerCatalogItem;
const rowsOf = (season: string): StalkerRow[] =>
  ['1', '2'].map((number) => ({
    id: season + number,
    series_number: number,
    name: `Dark S0${season}E0${number}`,
  }));

const section = signal<'vod' | 'series'>('vod');
const item = signal<StalkerCatalogItem | undefined>(undefined);
const seasons = signal<StalkerSeason[]>([]);
const fetchVodSeriesEpisodes = vi.fn((_video: string, season: string) => Promise.resolve(rowsOf(season)));
const resolveVodPlayback = vi.fn(async (_request: object) => ({
  ...{ streamUrl: 'http://tv/1', title: '' },
  contentInfo: {
    playlistId: 'home',
    contentXtreamId: 1,
    contentType: 'episode' as const,
    seriesXtreamId: 12,
  },
}));
let series: StalkerSeries;

beforeEach(() => {
  vi.clearAllMocks();
  section.set('vod');
  item.set(itemOf({ is_series: true }));
  seasons.set([
    { id: '1', video_id: '12', season_number: '1', name: 'Season 1' },
    { id: '2', video_id: '12', season_number: '2', name: 'Season 2' },
  ]);
  const no = signal(false);
  const store = {
    ...{ selectedItem: item, selectedContentType: section, playlistId: signal('home') },
    ...{
      getSerialSeasonsResource: seasons,
      getVodSeriesSeasonsResource: seasons,
      seasonsError: signal(null),
    },
    ...{
      isSerialSeasonsLoading: no,
      isVodSeriesSeasonsLoading: no,
      fetchVodSeriesEpisodes,
      resolveVodPlayback,
    },
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: StalkerStore, useValue: store },
      { provide: TmdbEnrichmentService, useValue: { isEnabled: () => false } },
    ],
  });
  series = TestBed.runInInjectionContext(() => new StalkerSeries());
});

const shown = () =>
  Object.entries(series.episodes()).map(([key, episodes]) => [key, ...episodes.map(({ title }) => title)]);

describe('episodes as numbers', () => {
  it.each([[[1, 2]], ['1,2'], [{ 0: 1, 1: 2 }]])('of one film: %j', (numbers) => {
    item.set(itemOf({ series: numbers }));
    expect(shown()).toEqual([['1', 'Episode 1', 'Episode 2']]);
  });

  it('of seasons, which begin where the portal begins', async () => {
    section.set('series');
    seasons.set([
      { name: 'Season 0', cmd: 'specials', series: [1] },
      { name: 'Season 2', cmd: 'second', series: [1, 2] },
    ]);
    expect(shown()).toEqual([
      ['0', 'Episode 1'],
      ['2', 'Episode 1', 'Episode 2'],
    ]);
    const playback = await series.getPlayback(series.episodes()['2'][1]);
    expect(resolveVodPlayback.mock.lastCall?.[0]).toMatchObject({ cmd: 'second', episode: { number: 2 } });
    expect(playback).toMatchObject({
      title: 'Dark - Episode 2',
      contentInfo: { seasonNumber: 2, episodeNumber: 2 },
    });
  });
});

describe('seasons with lists of their own', () => {
  it('are loaded once, and stay while details are added to the series', async () => {
    expect(series.loading.states()).toEqual({ 1: 'unloaded', 2: 'unloaded' });
    const loads = [series.loading.load('2'), series.loading.load('2')];
    expect(series.loading.states()).toEqual({ 1: 'unloaded', 2: 'loading' });
    expect(await Promise.all(loads)).toEqual([true, true]);
    item.set(itemOf({ is_series: true, info: { name: 'Dark', movie_image: 'http://a/1.jpg', tmdb_id: 7 } }));
    // The series and the number stand beside the title.
    expect(shown()).toEqual([['1'], ['2', '', '']]);
    await series.getPlayback(series.episodes()['2'][0]);
    expect(resolveVodPlayback.mock.lastCall?.[0]).toMatchObject({ cmd: '/media/file_21.mpg' });
    expect(fetchVodSeriesEpisodes).toHaveBeenCalledOnce();
  });

  it('say that they failed, and are asked for again', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    fetchVodSeriesEpisodes.mockRejectedValueOnce(new Error('no answer'));
    series.selectedSeason.set('1');
    expect(series.loading.panelState()).toBe('loading');
    expect(await series.loading.load('1')).toBe(false);
    expect(series.loading.panelState()).toBe('failed');
    series.loading.retry();
    await vi.waitFor(() => expect(series.loading.panelState()).toBe('ready'));
  });

  it('drops episodes of a series that was left', async () => {
    const late = series.loading.load('1');
    seasons.set([{ id: '1', video_id: '13', season_number: '1' }]);
    expect(await late).toBe(false);
    expect(shown()).toEqual([['1']]);
  });
});
