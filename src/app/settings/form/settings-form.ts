/*
 * Builds the reactive form that the settings page edits, derives its types and finds the section
 * to correct. Each control starts with its default value; the stored record is filled in later by
 * other code. Most controls take whatever is chosen, while the free options of the embedded
 * player, the guides and the two numbers can be invalid. Two subscriptions tie fields together:
 * the player decides whether its extra options are checked, and the dashboard switch enables or
 * disables the rails.
 */
import { type AbstractControl, FormArray, FormControl, FormGroup, Validators } from '@angular/forms';
import {
  type AppSettings,
  type DashboardRailsSettings,
  DEFAULT_SETTINGS,
} from '~common/settings/app-settings';
import {
  type EmbeddedMpvOptionErrors,
  validateEmbeddedMpvExtraOptions,
} from '~common/settings/player-options';

/** These are changed where they are decided, and at once. */
type SettingElsewhere =
  | 'downloadFolder'
  | 'trustedPrivateNetworkEpgUrls'
  | 'trustedInsecureTlsHosts'
  | 'parentalLockEnabled'
  | 'parentalLockRelockMinutes';

/**
 * The raw value of the form is used as this type, so a required setting without a control does not
 * compile. A setting that leaves the form has to be named in the list above.
 */
export type EditableSettings = Omit<AppSettings, SettingElsewhere>;

/**
 * Inferred from the builder, so a new control is known here without a second declaration.
 */
export type SettingsForm = ReturnType<typeof buildSettingsForm>;

/** One form behind all sections of the settings, with the default settings in it. */
export function buildSettingsForm() {
  const settings = DEFAULT_SETTINGS;
  // Its keys become the controls of the rails group, so a rail that is missing in the defaults
  // gets no control.
  const rails = settings.dashboardRails;
  // The list of guides starts empty because patching a form array changes existing rows but adds
  // none; whoever fills the form has to push a control for each address.
  const form = new FormGroup({
    player: choice(settings.player),
    webPlayerSharedControls: choice(settings.webPlayerSharedControls),
    playerAmbientMode: choice(settings.playerAmbientMode),
    playerUpNextRail: choice(settings.playerUpNextRail),
    playerUpNextCard: choice(settings.playerUpNextCard),
    fullscreenChannelPanel: choice(settings.fullscreenChannelPanel),
    vodAutoFailover: choice(settings.vodAutoFailover),
    m3uVodDetails: choice(settings.m3uVodDetails),
    streamFormat: choice(settings.streamFormat),
    openStreamOnDoubleClick: choice(settings.openStreamOnDoubleClick),
    language: choice(settings.language),
    showCaptions: choice(settings.showCaptions),
    showDashboard: choice(settings.showDashboard),
    dashboardRails: new FormGroup(
      Object.fromEntries(
        Object.entries(rails).map(([name, shown]) => [name, choice(shown as boolean)]),
      ) as Record<keyof DashboardRailsSettings, FormControl<boolean>>,
    ),
    startupBehavior: choice(settings.startupBehavior),
    bootToLastChannel: choice(settings.bootToLastChannel),
    startupWindowMode: choice(settings.startupWindowMode),
    updateChannel: choice(settings.updateChannel),
    showExternalPlaybackBar: choice(settings.showExternalPlaybackBar),
    stripCountryPrefix: choice(settings.stripCountryPrefix),
    theme: choice(settings.theme),
    mpvPlayerPath: choice(settings.mpvPlayerPath),
    vlcPlayerPath: choice(settings.vlcPlayerPath),
    mpvPlayerArguments: choice(settings.mpvPlayerArguments),
    vlcPlayerArguments: choice(settings.vlcPlayerArguments),
    mpvReuseInstance: choice(settings.mpvReuseInstance),
    vlcReuseInstance: choice(settings.vlcReuseInstance),
    remoteControl: choice(settings.remoteControl),
    remoteControlPort: wholeNumber(settings.remoteControlPort, 1, 65535),
    recordingFolder: choice(settings.recordingFolder),
    embeddedMpvFrameCopy: choice(settings.embeddedMpvFrameCopy),
    embeddedMpvExtraOptions: new FormControl(settings.embeddedMpvExtraOptions, {
      nonNullable: true,
      validators: embeddedMpvExtraOptionsValidator,
    }),
    embeddedMpvAutoReconnect: choice(settings.embeddedMpvAutoReconnect),
    portalConnectivityGuard: choice(settings.portalConnectivityGuard),
    coverSize: choice(settings.coverSize),
    showCoverTitles: choice(settings.showCoverTitles),
    epgUrl: new FormArray<FormControl<string>>([]),
    preferUploadedEpgOverXtream: choice(settings.preferUploadedEpgOverXtream),
    epgViewMode: choice(settings.epgViewMode),
    epgOffsetMinutes: wholeNumber(settings.epgOffsetMinutes, -720, 720),
    tmdb: new FormGroup({ enabled: choice(settings.tmdb.enabled), apiKey: choice(settings.tmdb.apiKey) }),
  });
  const { player, embeddedMpvExtraOptions, showDashboard, dashboardRails } = form.controls;
  // A control is checked again only when it changes itself. Without this, options that were
  // refused for embedded-mpv would stay invalid after a switch to another player.
  player.valueChanges.subscribe(() => embeddedMpvExtraOptions.updateValueAndValidity());
  // Disabled rails keep their values, and the raw value still includes them, so hiding the
  // dashboard does not lose the choice of rails. Filling the form emits as well and sets this
  // state too.
  showDashboard.valueChanges.subscribe((isShown) => {
    if (isShown) dashboardRails.enable();
    else dashboardRails.disable();
  });
  // Both subscriptions hold nothing but controls of this form, so they go away with it and need no
  // unsubscribing.
  return form;
}

/** The section of the first field with a mistake. Only these can have one. */
export function sectionToCorrect({ controls }: SettingsForm): string | undefined {
  // The order decides when there are several mistakes: a wrong guide and an empty port give epg.
  // The service takes the form for valid when nothing is returned, so a validator on a further
  // control needs a line here.
  if (controls.embeddedMpvExtraOptions.invalid) return 'playback';
  if (controls.epgUrl.invalid || controls.epgOffsetMinutes.invalid) return 'epg';
  return controls.remoteControlPort.invalid ? 'remote-control' : undefined;
}

/** The options count only for the player that they are for. */
function embeddedMpvExtraOptionsValidator(control: AbstractControl): EmbeddedMpvOptionErrors | null {
  // Read from the player's control, not from the value of the group, which is not yet updated
  // while the player announces its change. The control has no parent when it is created; the
  // player is undefined then, and nothing is checked.
  const player: unknown = control.parent?.get('player')?.value;
  return player === 'embedded-mpv' ? validateEmbeddedMpvExtraOptions(control.value) : null;
}

/**
 * Without null in its type; a reset goes back to the value given here.
 */
function choice<T>(value: T): FormControl<T> {
  return new FormControl(value, { nonNullable: true });
}

/**
 * Both limits are allowed. For a port from 1 to 65535, 0 fails the minimum, 80.5 the pattern and
 * null the required check; the other validators let an empty value pass.
 */
function wholeNumber(value: number, min: number, max: number): FormControl<number> {
  const validators = [
    Validators.required,
    Validators.min(min),
    Validators.max(max),
    Validators.pattern(/^-?\d+$/),
  ];
  return new FormControl(value, { nonNullable: true, validators });
}
