/*
 * Maps the mode of a collection to its translation keys, icons and command keywords, so that
 * components look texts up instead of branching on the mode. Values ending in Key are translation
 * keys, not texts for display, and emptyKey is just the first part of one.
 */
import type { CollectionLoadRequest } from '~/library/collections/collection-item';

/**
 * Ties the table to the modes: one without an entry below fails to compile.
 */
type Mode = CollectionLoadRequest['mode'];

/** Texts and icons of a collection page. */
export const COLLECTION_LABELS = {
  favorites: {
    titleKey: 'PORTALS.FAVORITES',
    emptyIcon: 'favorite_border',
    emptyKey: 'WORKSPACE.GLOBAL_FAVORITES',
    emptyTabKey: 'PORTALS.NO_FAVORITES',
    removeKey: 'PORTALS.REMOVE_FROM_FAVORITES',
    clearKey: 'WORKSPACE.SHELL.CLEAR_FAVORITES_TYPE',
    clearQuestionKey: 'WORKSPACE.SHELL.CLEAR_FAVORITES_DIALOG_TITLE',
    clearOneSourceKey: 'WORKSPACE.SHELL.CLEAR_FAVORITES_DIALOG_MESSAGE_PLAYLIST',
    clearAllSourcesKey: 'WORKSPACE.SHELL.CLEAR_FAVORITES_DIALOG_MESSAGE_ALL',
    clearWords: ['clear', 'favorites', 'remove'],
  },
  recent: {
    titleKey: 'PORTALS.RECENTLY_VIEWED',
    emptyIcon: 'history_toggle_off',
    emptyKey: 'WORKSPACE.GLOBAL_RECENT',
    emptyTabKey: 'PORTALS.NO_RECENT_ITEMS',
    removeKey: 'PORTALS.REMOVE_FROM_RECENT',
    clearKey: 'WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_TYPE',
    clearQuestionKey: 'WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_DIALOG_TITLE',
    clearOneSourceKey: 'WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_DIALOG_MESSAGE_PLAYLIST',
    clearAllSourcesKey: 'WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_DIALOG_MESSAGE_ALL',
    clearWords: ['clear', 'recent', 'history'],
  },
} as const satisfies Record<Mode, Record<string, string | readonly string[]>>;
