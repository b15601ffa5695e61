import type { ItemAction } from './item-actions';

export interface ItemCover {
  url?: string;
  /** What it belongs to; read out by nobody. */
  title: string;
  icon: string;
  shape: 'poster' | 'logo';
  /** A logo among posters. */
  isContained?: boolean;
}

/** A download or recording as lists show it. */
export interface ListedItem<Item, Type extends ItemAction> {
  item: Item;
  /** Of what its actions are about. */
  id: number;
  title: string;
  cover: ItemCover;
  /** Empty when the source is gone. */
  sourceName: string;
  menu: Type[];
}
