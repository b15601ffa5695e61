import { describe, expect, it } from 'vitest';
import { addXtream, category, film, newLibrary } from '../test-library.ts';

const REFUSAL = { user_info: { auth: 1, status: 'Expired' } };

describe('an import', () => {
  it('takes the place of the old catalogue only when both lists have come', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const kept = () => ({
      films: library.dbGetContent('a', 'movie').map(({ title }) => title),
      categories: library.dbGetCategories('a', 'movies').map(({ name }) => name),
    });
    library.storeXtreamCatalogue('a', [category(1, 'Drama')], [film(1, 'Old')], 'movie');
    library.dbSetAppState('xtream-import-status:a:movie', 'idle');

    const old = { films: ['Old'], categories: ['Drama'] };
    const refused = () => library.storeXtreamCatalogue('a', [category(2, 'New')], REFUSAL, 'movie');
    expect(refused).toThrow(expect.objectContaining({ code: 'xtream-expired' }));
    expect(kept()).toEqual(old);
    expect(library.dbGetAppState('xtream-import-status:a:movie')).toBe('idle');

    library.storeXtreamCatalogue('a', [], [], 'movie');
    expect(kept()).toEqual(old);
    library.storeXtreamCatalogue('a', [category(2, 'New')], [film(2, 'New')], 'movie');
    expect(kept()).toEqual({ films: ['New'], categories: ['New'] });
    expect(library.dbGetAppState('xtream-import-status:a:movie')).toBe('completed');
  });

  it('takes names as they are meant, and leaves out categories that nobody could choose', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const categories = [null, category(1, 'Tom &amp; Jerry&#039;s'), { category_id: 2, category_name: 2024 }];
    const unnamed = { category_id: '3', category_name: null };
    library.storeXtreamCatalogue('a', [...categories, unnamed], [film(1, 'A &lt;b&gt; &amp;c')], 'movie');
    expect(library.dbGetCategories('a', 'movies').map(({ name }) => name)).toEqual(["Tom & Jerry's", '2024']);
    expect(library.dbGetContent('a', 'movie')[0].title).toBe('A <b> &c');
  });
});
