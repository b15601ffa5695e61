/*
 * Builds the action that empties the current tab, for a button and for the command palette alike.
 * Both ways lead to the same run function, which asks first and leaves the clearing to the
 * caller's callback. It injects services and sets up an effect, so it has to be called in an
 * injection context.
 */
import { computed, effect, inject, type Signal } from '@angular/core';
import { DialogService } from '~/core/dialogs/dialog.service';
import { injectTranslator } from '~/core/locale/translator';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { ViewCommandsService } from '~/navigation/view-commands.service';
import { COLLECTION_LABELS } from './collection-labels';
import type { ContentTypeSelection } from './content-type-selection';

interface Options {
  mode: Signal<CollectionLoadRequest['mode']>;
  types: ContentTypeSelection;
  /** Whether the list on screen is that of one source. */
  isOneSource: () => boolean;
  /**
   * Called only once the user has confirmed.
   */
  clear: () => void;
}

/** Clears a whole tab after a question, also the items that a search hides. The palette has it as a command. */
export function createClearCollectionAction({ mode, types, isOneSource, clear }: Options): {
  label: Signal<string>;
  run: () => void;
} {
  const dialogs = inject(DialogService);
  const commands = inject(ViewCommandsService);
  const translate = injectTranslator();
  const labels = computed(() => COLLECTION_LABELS[mode()]);
  // A function rather than a value, so the type is translated afresh at each use.
  const params = (): { type: string } => ({ type: translate(types.labelKey()) });

  const run = (): void => {
    if (types.current().length === 0) return;
    const { clearQuestionKey, clearOneSourceKey, clearAllSourcesKey } = labels();
    dialogs.openConfirmDialog({
      title: translate(clearQuestionKey, params()),
      message: translate(isOneSource() ? clearOneSourceKey : clearAllSourcesKey, params()),
      onConfirm: clear,
    });
  };

  // Keeps the effect below from running on each change of the items: going from 3 to 2 leaves the
  // command alone, going from 1 to 0 removes it.
  const hasItems = computed(() => types.current().length > 0);
  effect((onCleanup) => {
    if (!hasItems()) return;
    // Read within the effect, so a change of mode replaces the command, id included.
    const { clearKey, clearWords } = labels();
    onCleanup(
      commands.registerCommand({
        id: `unified-collection-clear-current-${mode()}`,
        group: 'view',
        icon: 'delete_sweep',
        priority: 10,
        labelKey: clearKey,
        labelParams: params,
        descriptionKey: 'WORKSPACE.SHELL.COMMANDS.CLEAR_CURRENT_VIEW_DESCRIPTION',
        descriptionParams: params,
        keywords: () => [...clearWords, types.selected()],
        run,
      }),
    );
  });
  return { label: computed(() => translate(labels().clearKey, params())), run };
}
