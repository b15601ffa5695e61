/*
 * Checks which titles `isGenericEpisodeTitle` takes for mere numbers, and what `mergeTmdbEpisodes`
 * takes over for an episode. The merge gets five provider episodes and two known ones.
 */
import { expect, it } from 'vitest';
import { isGenericEpisodeTitle, mergeTmdbEpisodes } from './merge-episodes';

it('knows titles that only count', () => {
  const generic = [
    '',
    ' 7 ',
    'Dark - S01E02',
    'Dark 1x02',
    'Folge 3',
    'Ep. 3',
    'Серия 3',
    '3. Bölüm',
    '第 3 集',
  ];
  const names = [
    'Dark - S01E02 - Lies',
    'Episode 3: The Door',
    'Apollo 13',
    'Die Hochzeit, Teil 2',
    'Step 7',
  ];
  // Comparing the misjudged titles with an empty list makes a failure name them.
  expect(generic.filter((title) => !isGenericEpisodeTitle(title))).toEqual([]);
  expect(names.filter(isGenericEpisodeTitle)).toEqual([]);
});

it('completes episodes, whose own names and dates stay', () => {
  const episodes = [
    { id: 1, episode_num: '1', title: 'Dark - S01E01' },
    { id: 2, episode_num: 2, title: 'Lügen', info: { releasedate: '2017', rating: '7', plot: 'Old' } },
    { id: 3, episode_num: 3, title: 'S01E03' },
    { id: 4, episode_num: 1 },
    { id: 5, episode_num: 1, title: 5 },
  ];
  const known = [
    {
      episode_number: 1,
      name: 'Geheimnisse',
      overview: 'A boy is gone.',
      still_path: '/1.jpg',
      air_date: '2017-12-01',
      vote_average: 8.26,
    },
    { episode_number: 2, name: 'Lies', overview: 'New', air_date: '2017-12-02', vote_average: 9 },
  ];
  const merged = mergeTmdbEpisodes(episodes, known);
  // A missing title and the number 5 both count as generic, so both give way to the known name.
  expect(merged.slice(3).map(({ title }) => title)).toEqual(['Geheimnisse', 'Geheimnisse']);
  // The text '1' finds episode 1 through `Number`. Episode 2 gets the new plot but keeps its date
  // and rating, and episode 3, which has no known counterpart, comes back as it was.
  expect(merged.slice(0, 3)).toEqual([
    {
      id: 1,
      episode_num: '1',
      title: 'Geheimnisse',
      info: {
        plot: 'A boy is gone.',
        movie_image: 'https://image.tmdb.org/t/p/w300/1.jpg',
        releasedate: '2017-12-01',
        rating: 8.3,
      },
    },
    { ...episodes[1], info: { releasedate: '2017', rating: '7', plot: 'New' } },
    episodes[2],
  ]);
});
