/*
 * Ties the channel in `data` to a channel of a guide, or drops that tie. Typed text goes into
 * `term`, waits for a pause, is searched through the desktop host and comes back as `answer`, from
 * which the results, the loading state and the naming of sources follow. A save that succeeds
 * closes the dialog with true, and one that fails leaves it open. The link that exists already is
 * read from its stored key, apart from the search.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatFormField, MatHint, MatLabel, MatPrefix, MatSuffix } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { map, switchMap, timer } from 'rxjs';
import { type GuideChannelChoice, readGuideChannelKey } from '~common/epg/guide-channel';
import type { EpgChannelSearchResult } from '~common/guide-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { formatEpgSourceDisplayUrl } from '../imports/epg-source-display-url';

/**
 * Counted without the blanks around the text: " n " has one and isn't searched.
 */
const SEARCH_MIN_CHARS = 2;
/**
 * Starts again with every change of the text.
 */
const TYPING_DELAY_MS = 300;

/**
 * `playlistId` and `channel` together find the link and store it.
 */
export interface MappedChannel {
  playlistId: string;
  /** The name of a list's channel, the provider's id of others. */
  channel: string | number;
  channelName: string;
}

/** Links a channel to a channel of a guide, or removes the link. Closes with true when it did either. */
@Component({
  selector: 'app-epg-mapping-dialog',
  templateUrl: './epg-mapping-dialog.component.html',
  styleUrl: './epg-mapping-dialog.component.scss',
  providers: [FORM_FIELD_LOOK],
  imports: [
    MatButton,
    MatDialogModule,
    MatFormField,
    MatHint,
    MatIcon,
    MatInput,
    MatLabel,
    MatPrefix,
    MatProgressSpinner,
    MatSuffix,
    TranslatePipe,
  ],
})
export class EpgMappingDialogComponent {
  protected readonly data = inject<MappedChannel>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<EpgMappingDialogComponent, boolean>>(MatDialogRef);
  private readonly chosen = inject(ChosenGuideChannels);
  private readonly notices = inject(NoticesService);

  protected readonly minChars = SEARCH_MIN_CHARS;
  protected readonly term = signal('');
  protected readonly canSearch = computed(() => isLongEnough(this.term()));
  /** Those of an earlier text stay until there are new ones. */
  private readonly answer = signal<{ term: string; results: readonly EpgChannelSearchResult[] }>({
    term: '',
    results: [],
  });
  protected readonly results = computed(() => this.answer().results);
  /**
   * Already true during the typing pause, as the answer still carries the earlier text. A failed
   * search answers with an empty list for its text, so this ends then too.
   */
  protected readonly isLoading = computed(() => this.canSearch() && this.answer().term !== this.term());
  /** Where several guides answer, each result names its own. */
  protected readonly showsSources = computed(
    () => new Set(this.results().map(({ source }) => source)).size > 1,
  );
  protected readonly sourceName = formatEpgSourceDisplayUrl;
  protected readonly selected = signal<EpgChannelSearchResult | null>(null);
  /** As text to show. */
  protected readonly currentMapping = signal<string | null>(null);

  constructor() {
    // The first switchMap drops the timer of an earlier text, the second a search that a newer one
    // overtakes. A text that is too short empties the results without asking the host.
    // toObservable and takeUntilDestroyed need the injection context of the constructor.
    toObservable(this.term)
      .pipe(
        switchMap((term) => timer(TYPING_DELAY_MS).pipe(map(() => term))),
        switchMap(async (term) => ({ term, results: isLongEnough(term) ? await this.search(term) : [] })),
        takeUntilDestroyed(),
      )
      .subscribe((answer) => this.answer.set(answer));
    // Without an answer the channel counts as not linked.
    this.loadCurrentMapping().catch(() => undefined);
  }

  /**
   * Null removes the link. The dialog closes only after the choice is stored; after a failure the
   * selection stays, so that the user can try again.
   */
  protected async save(choice: GuideChannelChoice | null): Promise<void> {
    const { playlistId, channel } = this.data;
    try {
      await this.chosen.choose(playlistId, channel, choice);
      this.notices.show(`EPG_MAPPING_DIALOG.${choice ? 'SAVED' : 'REMOVED'}`);
      this.dialog.close(true);
    } catch {
      this.notices.show('EPG_MAPPING_DIALOG.SAVE_FAILED');
    }
  }

  /**
   * A rejection would end the stream in the constructor, and later typing would then find nothing,
   * so a failure counts as no results.
   */
  private async search(term: string): Promise<readonly EpgChannelSearchResult[]> {
    return askDesktopHost('searchEpgChannels', term).catch(() => []);
  }

  /**
   * Shows the id at once, since the name has to come from the host. If that request fails, the id
   * stays.
   */
  private async loadCurrentMapping(): Promise<void> {
    const key = this.chosen.keyOf(this.data.playlistId, this.data.channel);
    const choice = key ? readGuideChannelKey(key) : null;
    if (!choice) return;
    const { id, source } = choice;
    // Empty for a link without a source, so that only the id is shown.
    const place = source && ` · ${formatEpgSourceDisplayUrl(source)}`;
    this.currentMapping.set(id + place);
    const channels = await askDesktopHost('searchEpgChannels', id, 10);
    // Guides may share an id, so the source has to match as well. For a link without one, the
    // first channel with the id gives the name.
    const isChosen = (channel: EpgChannelSearchResult): boolean =>
      channel.id === id && (!source || channel.source === source);
    const name = channels.find(isChosen)?.displayName;
    // The name "News" for the id "2" gives "News (2) · " and the source. A name equal to the id
    // would only repeat it.
    if (name && name !== id) this.currentMapping.set(`${name} (${id})${place}`);
  }
}

function isLongEnough(term: string): boolean {
  return term.trim().length >= SEARCH_MIN_CHARS;
}
