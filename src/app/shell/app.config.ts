/*
 * Assembles the providers the program starts with: routing, HTTP, the store, translations, the
 * service worker, and the tokens by which other code asks for a service without naming its class.
 * Entries with useExisting are aliases, so token and class give one and the same instance, while
 * useClass puts another class in the place of a default. The kind of build, the language and the
 * service worker's switch are settled while this module loads. Factories run later, when their
 * token is first injected. A failed navigation and a failed startup task end in the same
 * showStartFailure.
 */
import { FullscreenOverlayContainer, OverlayContainer } from '@angular/cdk/overlay';
import { provideHttpClient } from '@angular/common/http';
import {
  type ApplicationConfig,
  type EnvironmentProviders,
  ErrorHandler,
  inject,
  provideEnvironmentInitializer,
  type Provider,
} from '@angular/core';
import { MAT_DIALOG_DEFAULT_OPTIONS, MatDialogConfig } from '@angular/material/dialog';
import { MatIconRegistry } from '@angular/material/icon';
import {
  provideRouter,
  withAutoCleanupInjectors,
  withComponentInputBinding,
  withNavigationErrorHandler,
  withRouterConfig,
} from '@angular/router';
import { provideServiceWorker } from '@angular/service-worker';
import { provideEffects } from '@ngrx/effects';
import { provideStore } from '@ngrx/store';
import { provideStoreDevtools } from '@ngrx/store-devtools';
import { provideTranslateParser, provideTranslateService } from '@ngx-translate/core';
import { provideTranslateHttpLoader } from '@ngx-translate/http-loader';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { DataService } from '~/core/data/data.service';
import { readPreferredLanguage } from '~/core/locale/preferred-language';
import { TextValues } from '~/core/locale/text-values';
import {
  PARENTAL_LOCK_PROMPT,
  ParentalLockPinPromptService,
} from '~/library/parental-lock/parental-lock-pin-prompt.service';
import { provideParentalLockDeleteCleanup } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { PortalPlaybackPositionsService } from '~/library/positions/portal-playback-positions.service';
import { PLAYER_COVER, WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { AccountStreams } from '~/player/external/account-streams.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { PortalPlayerService } from '~/player/external/portal-player.service';
import { providePlaylistEpgUrls, providePlaylistStorage } from '~/playlists/playlist-providers';
import { MpvOverlayVisibilityService } from '~/player/embedded-mpv/mpv-overlay-visibility.service';
import { DesktopDataService } from '~/playlists/requests/desktop-data.service';
import {
  EXTERNAL_STREAM_OPENER,
  type ExternalStreamOpener,
} from '~/playlists/requests/external-stream-opener';
import { PwaService } from '~/playlists/requests/pwa.service';
import { STALKER_PLAYLIST_CONNECTION_EDITOR } from '~/playlists/stalker-connection-editor';
import { PlaylistEffects } from '~/playlists/store/playlist.effects';
import { PlaylistGuideEffects } from '~/playlists/store/playlist-guide.effects';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { LazyStalkerConnectionEditorService } from '~/stalker/connection/lazy-stalker-connection-editor.service';
import { provideXtreamDataSources } from '~/xtream/storage/provide-xtream-data-sources';
import { WorkspaceShellActionsService } from '~/workspace/shell/workspace-shell-actions.service';
import { APP_ROUTES } from './app.routes';
import { shouldEnableServiceWorker } from './start/service-worker-choice';
import { showStartFailure } from './start/splash';
import { ProgramErrorHandler } from './updates/program-error-handler';

// Compared in this file, or the production build would hold what only developers use.
declare const TIVOX_BUILD: string;

/** The desktop host where there is one, else the web backend. */
function dataServiceFactory(): DataService {
  // Runs once, when DataService is first injected, and the choice then holds as long as the
  // program; the bridge has to be there by that time. Only the chosen class is injected, so this
  // does not create the other one. As inject hands out the injector's own instance, DataService
  // and the chosen class are one object.
  return desktopBridge() ? inject(DesktopDataService) : inject(PwaService);
}

/**
 * The class is listed beside its token because useExisting is only an alias and needs a provider
 * to point to. With useClass in its place there would be two prompts, one for each way of asking,
 * and what one of them holds would be unknown to the other.
 */
function provideParentalLockPrompt(): Provider[] {
  return [
    ParentalLockPinPromptService,
    { provide: PARENTAL_LOCK_PROMPT, useExisting: ParentalLockPinPromptService },
  ];
}

/**
 * Here the token stands for a plain function, not for a service: those who use it need to know its
 * three arguments and nothing of AccountStreams.
 */
function provideExternalStreamOpener(): Provider {
  return {
    provide: EXTERNAL_STREAM_OPENER,
    useFactory: (): ExternalStreamOpener => {
      // Has to be injected while the factory runs. The function below is called later, outside of
      // an injection context, where inject() would throw.
      const streams = inject(AccountStreams);
      // The arrow keeps streams as the receiver; handing over the bare method would lose its this.
      // Whatever openWindow returns is passed on.
      return (player, stream, open) => streams.openWindow(player, stream, open);
    },
  };
}

/**
 * An environment initializer runs when the injector is created, before the root component, so the
 * first icon already gets these classes. The call replaces the registry's default list as a whole.
 * That is why mat-ligature-font is named again beside the class of the font: Material's styles
 * need it to draw an icon whose name is given in the fontIcon attribute.
 */
function provideIconFont(): EnvironmentProviders {
  return provideEnvironmentInitializer(() =>
    inject(MatIconRegistry).setDefaultFontSetClass('material-icons-round', 'mat-ligature-font'),
  );
}

/** What every injection token of the program stands for. */
export const APP_CONFIG: ApplicationConfig = {
  providers: [
    provideRouter(
      APP_ROUTES,
      withComponentInputBinding(),
      // Services of a source's routes end when the source is left.
      withAutoCleanupInjectors(),
      // Without the first page there would be nothing behind the splash.
      withNavigationErrorHandler(showStartFailure),
      // Keeps the browser's history right when a page refuses to be left.
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
    ),
    provideHttpClient(),
    { provide: ErrorHandler, useClass: ProgramErrorHandler },
    provideStore(
      { playlistState: playlistReducer },
      // In development they would freeze each of 100,000 channels whenever a list is opened.
      { runtimeChecks: { strictStateImmutability: false, strictActionImmutability: false } },
    ),
    provideEffects(PlaylistEffects, PlaylistGuideEffects),
    ...(TIVOX_BUILD === 'development' ? [provideStoreDevtools({ maxAge: 25 })] : []),
    provideServiceWorker('service-worker.js', {
      enabled: shouldEnableServiceWorker(),
      registrationStrategy: 'registerWhenStable:30000',
    }),
    provideTranslateService({
      lang: readPreferredLanguage(),
      // No fallback: it would load the English table too, and every table is complete.
      parser: provideTranslateParser(TextValues),
      loader: provideTranslateHttpLoader({ prefix: './assets/i18n/', suffix: '.json', failOnError: true }),
    }),
    provideIconFont(),
    // What is typed while a dialog still opens belongs into its first field.
    { provide: MAT_DIALOG_DEFAULT_OPTIONS, useValue: { ...new MatDialogConfig(), delayFocusTrap: false } },
    // Else menus and dialogs can be seen over a fullscreen player, but not clicked.
    { provide: OverlayContainer, useClass: FullscreenOverlayContainer },
    { provide: DataService, useFactory: dataServiceFactory },
    providePlaylistStorage(),
    providePlaylistEpgUrls(),
    provideXtreamDataSources(),
    provideExternalStreamOpener(),
    { provide: PORTAL_PLAYER, useExisting: PortalPlayerService },
    { provide: PORTAL_EXTERNAL_PLAYBACK, useExisting: ExternalPlaybackService },
    { provide: PORTAL_PLAYBACK_POSITIONS, useExisting: PortalPlaybackPositionsService },
    { provide: PLAYER_COVER, useExisting: MpvOverlayVisibilityService },
    { provide: WORKSPACE_SHELL_ACTIONS, useExisting: WorkspaceShellActionsService },
    { provide: STALKER_PLAYLIST_CONNECTION_EDITOR, useExisting: LazyStalkerConnectionEditorService },
    provideParentalLockPrompt(),
    provideParentalLockDeleteCleanup(),
  ],
};
