/*
 * Checks how the header's button and the registered commands merge into one palette list. Both
 * services come from the same test injector, so an action set on the header shows up in the
 * computed commands without further wiring. The last test covers the header alone, where the id
 * decides whether a button may be cleared.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ViewCommandsService, type WorkspaceCommand } from './view-commands.service';
import { type HeaderAction, WorkspaceHeaderContextService } from './workspace-header-context.service';

const GUIDE: HeaderAction = {
  id: 'guide',
  icon: 'grid_view',
  tooltipKey: 'OPEN_GUIDE',
  ariaLabelKey: 'OPEN_GUIDE',
  run: vi.fn(),
};
const command = (id: string, labelKey: string): WorkspaceCommand => ({
  id,
  labelKey,
  group: 'view',
  icon: 'clear',
  run: vi.fn(),
});

let header: WorkspaceHeaderContextService;
let commands: ViewCommandsService;

beforeEach(() => {
  header = TestBed.inject(WorkspaceHeaderContextService);
  commands = TestBed.inject(ViewCommandsService);
});

describe('the commands of the current page', () => {
  it('begin with the header action', () => {
    commands.registerCommand(command('clear', 'CLEAR'));
    // Set after the command was registered, yet listed first. Without palette data it takes the
    // tooltip as its label, the group `view` and priority 0.
    header.setAction(GUIDE);
    expect(commands.commands()).toMatchObject([
      { id: 'guide', group: 'view', labelKey: 'OPEN_GUIDE', priority: 0 },
      { id: 'clear' },
    ]);
    // The palette's own label, group and priority win over those defaults, while the id still
    // comes from the button.
    header.setAction({ ...GUIDE, id: 'other', palette: { labelKey: 'GUIDE', group: 'global', priority: 5 } });
    expect(commands.commands()[0]).toMatchObject({
      id: 'other',
      group: 'global',
      labelKey: 'GUIDE',
      priority: 5,
    });
  });

  it('go one by one, also those of the same id', () => {
    const removeFirst = commands.registerCommand(command('clear', 'FIRST'));
    commands.registerCommand(command('clear', 'SECOND'));
    removeFirst();
    // A second call must do nothing. Removal goes by the registration and not by the id, so the
    // other `clear` command stays.
    removeFirst();
    expect(commands.commands()).toMatchObject([{ labelKey: 'SECOND' }]);
  });

  // A disabled button wins even over `enabled: true`. With an enabled button the palette's value
  // or function decides, and undefined counts as on.
  it.each([
    [true, true, false],
    [false, undefined, true],
    [false, false, false],
    [false, () => false, false],
  ])('are off as the button is (%s) and as they say (%s)', (isDisabled, enabled, expected) => {
    header.setAction({ ...GUIDE, disabled: () => isDisabled, palette: { enabled } });
    const [{ enabled: isEnabled }] = commands.commands();
    expect(typeof isEnabled === 'function' && isEnabled()).toBe(expected);
  });
});

it('a page that goes takes only its own button away', () => {
  header.setAction(GUIDE);
  // The id does not match the button shown, so it stays.
  header.clearAction('other');
  expect(header.action()).toBe(GUIDE);
  header.clearAction('guide');
  expect(header.action()).toBeNull();
});
