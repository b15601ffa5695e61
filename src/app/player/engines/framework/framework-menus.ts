/*
 * Builds menus for the framework's control bar out of track lists. A chosen item selects its id in
 * the list, then the button rebuilds its items from that list, which stays the only holder of the
 * choice. Two lists are made here: quality levels with an automatic entry, and forced picture
 * shapes.
 */
import videojs from 'video.js';
import type FrameworkMenuButton from 'video.js/dist/types/menu/menu-button';
import type FrameworkMenuItem from 'video.js/dist/types/menu/menu-item';
import type Player from 'video.js/dist/types/player';
import { PLAYER_ASPECT_PRESETS } from '../../controller/player-controller';
import type { TrackList } from '../tracks/stream-tracks';

const MenuButton = videojs.getComponent('MenuButton') as unknown as typeof FrameworkMenuButton;
const MenuItem = videojs.getComponent('MenuItem') as unknown as typeof FrameworkMenuItem;

interface MenuOptions {
  title: string;
  choices: TrackList;
}

class ChoiceItem extends MenuItem {
  override handleClick(event: Event): void {
    super.handleClick(event);
    (this.options_ as { choose(): void }).choose();
  }
}

/** A menu in the framework's control bar. Its button tells what is chosen. */
class ChoiceMenuButton extends MenuButton {
  /**
   * The framework calls this from its constructor and from each update(), so the choices must
   * already be in the options, and the button's text is renewed along with the items.
   */
  override createItems(): FrameworkMenuItem[] {
    const { choices, title } = this.options_ as MenuOptions;
    const list = choices.list();
    // Without a choice there is no button.
    this.hideThreshold_ = 1;
    this.controlText(title);
    const text = this.menuButton_.el().querySelector('.vjs-icon-placeholder');
    if (text) text.textContent = list.find(({ selected }) => selected)?.label ?? title;
    return list.map(({ id, label, selected }) => {
      const choose = (): void => {
        choices.select(id);
        // Rebuilds the items so that mark and button text follow the choice; the aspect ratio menu
        // has no other trigger for this.
        this.update();
      };
      return new ChoiceItem(this.player_, { label, selected, selectable: true, choose });
    });
  }
}

/** Adds a menu before the buttons for picture-in-picture and fullscreen. Gives what updates it. */
export function addMenu(player: Player, title: string, choices: TrackList): () => void {
  const bar = player.getChild('ControlBar');
  const button = new ChoiceMenuButton(player, { title, choices });
  // The index counts from the end: with 10 children the menu goes in at 8, ahead of the last two.
  bar?.addChild(button, {}, bar.children().length - 2);
  return () => button.update();
}

/** The quality levels of a stream, and the automatic choice before them. */
export function qualityChoices(quality: () => TrackList, automaticLabel: string): TrackList {
  return {
    list: () => {
      const levels = quality().list();
      const isAutomatic = !levels.some(({ selected }) => selected);
      // A single level leaves nothing to choose, so the list stays empty and the button hidden.
      // With two levels and none fixed there are three entries, the automatic one selected. Its id
      // -1 matches no level, which the framework's quality list takes as releasing the fixed one.
      return levels.length > 1 ? [{ id: -1, label: automaticLabel, selected: isAutomatic }, ...levels] : [];
    },
    select: (id) => quality().select(id),
  };
}

/** Shapes that the picture can be forced into. */
export function aspectRatioChoices(video: HTMLVideoElement, defaultLabel: string): TrackList {
  let chosen = 0;
  return {
    list: () =>
      PLAYER_ASPECT_PRESETS.map(({ value, label }, id) => ({
        id,
        selected: id === chosen,
        label: value === 'no' ? defaultLabel : label,
      })),
    select: (id) => {
      chosen = id;
      const { value } = PLAYER_ASPECT_PRESETS[id];
      // A value such as 16:9 becomes "16 / 9", the form CSS takes for a ratio; null removes the
      // property, so the stylesheet decides again.
      video.style.setProperty('--ratio', value === 'no' ? null : value.replace(':', ' / '));
    },
  };
}
