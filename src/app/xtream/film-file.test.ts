/*
 * Checks where `findFilmFile` takes a film's container from, and that it asks for the list only
 * when no known source names one.
 */
import { expect, it, vi } from 'vitest';
import { findFilmFile } from './film-file';

it.each([
  [{ movie_data: { stream_id: 7, container_extension: 'avi' } }, { stream_id: 7 }, 'avi', 0],
  [{ movie_data: { stream_id: 7 } }, { stream_id: 7, container_extension: 'mkv' }, 'mkv', 0],
  [{ movie_data: { stream_id: 7, container_extension: null } }, undefined, 'ts', 1],
  [{}, { stream_id: 7 }, 'ts', 1],
])('takes the container of details, catalogue and list: %j, %j', async (details, entry, container, asked) => {
  // The list gives its id as text, but the number 7 is expected, because the first known file
  // supplies the id.
  const askList = vi.fn(async () => ({ stream_id: '7', container_extension: 'ts' }));
  const file = await findFilmFile([details, entry], askList);
  expect(file.movie_data).toEqual({ stream_id: 7, container_extension: container });
  expect(askList).toHaveBeenCalledTimes(asked);
  // A rejected request counts as no answer.
  const unnamed = await findFilmFile([{ stream_id: 7 }], () => Promise.reject(new Error('down')));
  expect(unnamed.movie_data).toEqual({ stream_id: 7, container_extension: undefined });
});
