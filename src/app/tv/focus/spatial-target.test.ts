import { describe, expect, it } from 'vitest';
import { pickSpatialTarget, type FocusCandidate, type FocusDirection } from './spatial-target';

/** Named squares of 20 px by the place of their centre. */
function squares(places: Record<string, [number, number]>): FocusCandidate<string>[] {
  return Object.entries(places).map(([element, [x, y]]) => ({
    element,
    rect: { left: x - 10, right: x + 10, top: y - 10, bottom: y + 10 },
  }));
}

const [{ rect: CURRENT }] = squares({ current: [0, 0] });

describe('pickSpatialTarget', () => {
  it.each<[string, FocusDirection, Record<string, [number, number]>, string | null]>([
    ['prefers what lies straight ahead', 'down', { aside: [40, 40], ahead: [0, 100] }, 'ahead'],
    ['takes the near one of two in line', 'right', { far: [90, 0], near: [30, 0] }, 'near'],
    ['keeps the first of two equals', 'up', { first: [-10, -50], second: [10, -50] }, 'first'],
    ['passes over what lies in line or behind', 'left', { above: [-1, -60], behind: [500, 100] }, null],
    ['wraps to the far end of the row', 'right', { middle: [-40, 0], start: [-80, 0] }, 'start'],
    ['wraps to the top of the column', 'down', { middle: [0, -40], top: [5, -80] }, 'top'],
    ['never wraps into another row', 'right', { other: [-80, 30] }, null],
  ])('%s', (_rule, direction, places, expected) =>
    expect(pickSpatialTarget(CURRENT, squares(places), direction, true)).toBe(expected),
  );

  it('finds a short control at the start of a long one before what lies further on', () => {
    const field = { left: 0, right: 560, top: 0, bottom: 20 };
    const button = { element: 'button', rect: { left: 0, right: 80, top: 40, bottom: 60 } };
    const further = { element: 'further', rect: { left: 260, right: 400, top: 160, bottom: 180 } };
    expect(pickSpatialTarget(field, [further, button], 'down')).toBe('button');
  });

  it('skips no row of cards that ends before the current one', () => {
    const [short, full] = squares({ short: [-900, 300], full: [0, 600] });
    expect(pickSpatialTarget(CURRENT, [{ ...short, group: 'rail' }, full], 'down')).toBe('short');
  });

  it('takes nothing over the end of a long row for its neighbour', () => {
    const row = { left: 0, right: 280, top: 100, bottom: 136 };
    const [over, card] = squares({ over: [260, 80], card: [400, 300] });
    expect(pickSpatialTarget(row, [over, card], 'right')).toBe('card');
  });

  it('goes to a card before the button that lies on it', () => {
    const group = 'rail';
    const card = { element: 'card', rect: { left: -60, right: 60, top: 50, bottom: 250 }, group } as const;
    const more = { element: 'more', rect: { left: 20, right: 50, top: 60, bottom: 90 }, group } as const;
    expect(pickSpatialTarget(CURRENT, [more, card], 'down')).toBe('card');
  });

  it('finds the buttons at the lower edge of a player beside a list', () => {
    const [header, button] = squares({ header: [4, -150], button: [80, 480] });
    expect(pickSpatialTarget(CURRENT, [header, { ...button, group: 'column' }], 'right')).toBe('button');
  });

  it('enters a list at the row beside it, not at the narrow button nearest to it', () => {
    const row = { left: -300, right: -20, top: -20, bottom: 20 };
    const button = { left: -52, right: -20, top: -150, bottom: -118 };
    const list = [
      { element: 'button', rect: button, group: 'column' },
      { element: 'row', rect: row, group: 'column' },
    ] as const;
    expect(pickSpatialTarget(CURRENT, list, 'left')).toBe('row');
  });

  it('stays where it is at the end of a row when it may not wrap', () => {
    expect(pickSpatialTarget(CURRENT, squares({ start: [-80, 0] }), 'right')).toBeNull();
  });
});
