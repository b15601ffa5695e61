import { Component, computed, inject, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { firstText } from '~common/text/loose-values';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { intlLocaleSignal } from '~/core/locale/interface-locale';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import type { XtreamAccountInfoData } from '~/navigation/workspace-frame';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { textOrDash, xtreamAccountFacts } from './account-facts';

interface Fact {
  labelKey: string;
  value: string;
  /** For what is typed elsewhere. */
  isCode?: boolean;
  tone?: 'good' | 'warning';
}

const TEXTS = 'XTREAM.ACCOUNT_INFO';

/** What the server of an Xtream source reports about its account. */
@Component({
  selector: 'app-account-info',
  templateUrl: './account-info.component.html',
  styleUrl: './account-info.component.scss',
  imports: [
    FocusableGroupDirective,
    IllustratedMessageComponent,
    MatButton,
    MatDialogModule,
    MatIcon,
    TranslatePipe,
  ],
})
export class AccountInfoComponent {
  private readonly data = inject<XtreamAccountInfoData>(MAT_DIALOG_DATA);
  private readonly api = inject(XtreamApiService);
  private readonly requests = inject(DataService);
  private readonly locale = intlLocaleSignal();
  private readonly translate = injectTranslator();
  private readonly logger = createLogger('XtreamAccountInfo');

  private readonly answer = resource({ loader: () => this.load() });
  protected readonly isLoading = this.answer.isLoading;
  protected readonly account = computed(() => (this.answer.hasValue() ? this.answer.value() : null));
  protected readonly failureKey = computed(() => {
    const message = this.answer.error()?.message;
    if (message === undefined) return null;
    return isConnectivityGuardSkip(message)
      ? 'PORTALS.REQUESTS_PAUSED'
      : 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE';
  });

  protected readonly facts = computed(() => xtreamAccountFacts(this.account() ?? {}, this.locale()));
  protected readonly sourceName = computed(() => {
    const { title, name } = this.data.playlist;
    const { user_info, server_info } = this.account() ?? {};
    const given = sanitizePlaylistTitle(firstText(title, name));
    return textOrDash(firstText(given, server_info?.url, user_info?.username));
  });
  protected readonly protocol = computed(() => {
    const { server_protocol, timezone } = this.account()?.server_info ?? {};
    return [firstText(server_protocol, 'Xtream'), firstText(timezone)].filter(Boolean).join(' · ');
  });
  protected readonly status = computed(() => textOrDash(this.account()?.user_info?.status));
  protected readonly message = computed(() => firstText(this.account()?.user_info?.message));

  protected readonly counts = [
    { icon: 'live_tv', labelKey: `${TEXTS}.LIVE_TV`, value: this.data.liveStreamsCount },
    { icon: 'movie', labelKey: `${TEXTS}.MOVIES`, value: this.data.vodStreamsCount },
    { icon: 'tv', labelKey: `${TEXTS}.TV_SERIES`, value: this.data.seriesCount },
  ].map((count) => ({ ...count, value: textOrDash(count.value) }));

  protected readonly panels = computed(() => {
    const { user_info: user, server_info: server } = this.account() ?? {};
    const facts = this.facts();
    const fact = (key: string, value: unknown, look?: Partial<Fact>): Fact => ({
      ...{ labelKey: `${TEXTS}.${key}`, value: textOrDash(value), ...look },
    });
    return [
      {
        headingKey: `${TEXTS}.USER_INFO`,
        title: textOrDash(user?.username),
        facts: [
          fact('STATUS', user?.status, { tone: facts.isActive ? 'good' : undefined }),
          fact('USERNAME', user?.username, { isCode: true }),
          fact('ACTIVE_CONNECTIONS', facts.connections),
          fact('CREATED', facts.created),
          fact('EXPIRES', facts.expires),
          fact('TRIAL_ACCOUNT', this.translate(`${TEXTS}.${facts.isTrial ? 'YES' : 'NO'}`), {
            tone: facts.isTrial ? 'warning' : undefined,
          }),
        ],
        listKey: `${TEXTS}.ALLOWED_FORMATS`,
        list: facts.formats.length > 0 ? facts.formats : ['-'],
      },
      {
        headingKey: `${TEXTS}.SERVER_INFO`,
        title: textOrDash(server?.url),
        facts: [
          fact('URL', server?.url, { isCode: true }),
          fact('PROTOCOL', server?.server_protocol),
          fact('TIMEZONE', server?.timezone),
          fact('SERVER_TIME', server?.time_now, { isCode: true }),
        ],
        listKey: `${TEXTS}.PORTS`,
        list: [
          `HTTP ${textOrDash(server?.port)}`,
          `HTTPS ${textOrDash(server?.https_port)}`,
          `RTMP ${textOrDash(server?.rtmp_port)}`,
        ],
      },
    ];
  });

  protected async retry(): Promise<void> {
    await requestConnectivityGuardReset(this.requests, this.data.playlist.serverUrl);
    this.answer.reload();
  }

  private async load() {
    const { serverUrl, username, password } = this.data.playlist;
    if (!serverUrl || !username || !password) throw new Error('The source has no login');
    try {
      return await this.api.getAccountInfo({ serverUrl, username, password }, { suppressErrorLog: true });
    } catch (error) {
      this.logger.error('Failed to fetch account info', error);
      throw error;
    }
  }
}
