/*
 * Offers the playback settings and works out which of them fit the chosen player. The form's value
 * and the support report for the embedded player feed computed signals, so the choices follow both
 * without any handler. The controls themselves belong to the shared settings form. The recording
 * folder is the one value set from code here, after a folder dialog.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { isWebPlayer } from '~common/settings/settings-rules';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { FolderDialogService } from '~/core/dialogs/folder-dialog.service';
import { injectTranslator } from '~/core/locale/translator';
import { VodSourceDiscovery } from '~/player/movie-copies/vod-source-discovery.service';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsSelectComponent } from '../layout/settings-select.component';
import { SettingsTextComponent } from '../layout/settings-text.component';
import { buildPlayerOptions, STREAM_FORMAT_OPTIONS } from './playback-options';

/** The video player, its options and the stream format. Shows what the chosen player has. */
@Component({
  selector: 'app-settings-playback-section',
  templateUrl: './settings-playback-section.component.html',
  imports: [
    SettingsCheckboxComponent,
    SettingsGroupComponent,
    SettingsSelectComponent,
    SettingsTextComponent,
    TranslatePipe,
  ],
})
export class SettingsPlaybackSectionComponent {
  protected readonly runtime = inject(RuntimeService);
  private readonly embeddedMpv = inject(EmbeddedMpvSupportService);
  private readonly form = inject(SettingsFormService);
  private readonly folders = inject(FolderDialogService);
  private readonly translate = injectTranslator();
  protected readonly controls = this.form.form.controls;
  protected readonly hasMovieCopies = inject(VodSourceDiscovery).isAvailable;

  /**
   * Anything but a plain true counts as no, so the embedded player is not offered while the answer
   * is open.
   */
  private readonly hasEmbeddedMpv = computed(() => this.embeddedMpv.isSupported() === true);
  /** The user can install it. */
  protected readonly lacksEmbeddedMpv = computed(() => this.embeddedMpv.support()?.supported === false);
  /**
   * Without a report or without capabilities the chain gives undefined, which the comparison turns
   * into false.
   */
  protected readonly canRecord = computed(() => this.embeddedMpv.support()?.capabilities?.recording === true);
  protected readonly players = computed(() =>
    buildPlayerOptions({
      embeddedMpv: this.hasEmbeddedMpv(),
      externalPlayers: this.runtime.supportsManagedExternalPlayers,
    }),
  );
  protected readonly streamFormats = STREAM_FORMAT_OPTIONS;
  protected readonly mpvExample = '--ontop\n--autofit=640x360\n--geometry=+80+80';
  protected readonly vlcExample = '--video-on-top\n--width=640\n--height=360';

  /**
   * Taken from the form, so the section changes with the selection and doesn't wait for a save.
   */
  protected readonly player = computed(() => this.form.value().player);
  protected readonly isWebPlayer = computed(() => isWebPlayer(this.player()));
  /** Only the program's own controls have the list and the card of the next episode. */
  protected readonly hasSharedControls = computed(
    () =>
      this.player() === 'embedded-mpv' || (this.isWebPlayer() && this.form.value().webPlayerSharedControls),
  );
  protected readonly extraOptionsError = computed(() => {
    // Read only to make the computed depend on it. The errors of a control are no signal, so
    // without this line the message would keep its first text.
    this.form.value();
    const { forbiddenKeys, invalidLines } = this.controls.embeddedMpvExtraOptions.errors ?? {};
    // Forbidden keys come first when both errors are present: the keys a and b give the
    // FORBIDDEN_KEYS text with "a, b". Without any error the INVALID_LINES text is built with an
    // empty list, so whoever shows it must look at the validity of the control.
    const [key, params] = forbiddenKeys
      ? ['FORBIDDEN_KEYS', { keys: (forbiddenKeys as string[]).join(', ') }]
      : ['INVALID_LINES', { lines: ((invalidLines ?? []) as string[]).join(', ') }];
    return this.translate(`SETTINGS.EMBEDDED_MPV_EXTRA_OPTIONS_${key}`, params);
  });

  protected async chooseRecordingFolder(): Promise<void> {
    const { recordingFolder } = this.controls;
    const folder = await this.folders.choose(recordingFolder.value);
    // Undefined means that no folder was chosen. The field then keeps its value and is not marked
    // as changed.
    if (folder === undefined) return;
    recordingFolder.setValue(folder);
    // Setting a value from code doesn't make a control dirty, as typing does, so it is marked by
    // hand.
    recordingFolder.markAsDirty();
  }
}
