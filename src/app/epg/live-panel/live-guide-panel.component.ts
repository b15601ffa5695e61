import { BreakpointObserver } from '@angular/cdk/layout';
import {
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  inputBinding,
  output,
  outputBinding,
  signal,
  type Type,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { EpgProgram } from '~common/guide-records';
import { SettingsStore } from '~/core/settings/settings.store';
import {
  readLiveEpgPanelState,
  saveLiveEpgPanelState,
} from '~/navigation/live-panels/live-sidebar-state.service';
import { EpgListViewComponent } from '../list/epg-list-view.component';
import { ChannelProgrammes } from './channel-programmes';
import type { EpgEmptyReason, EpgPanelSummary, EpgProgramActivation } from '../panel/epg-panel';
import type { EpgPanelView } from '../panel/epg-panel-view';
import { EpgTimelineComponent } from '../timeline/epg-timeline.component';

/** What a live page knows about the channel that it plays. */
export interface LiveGuide {
  channelName: string;
  channelLogo: string;
  /** Of any days, in any order. */
  programs: readonly EpgProgram[];
  /** Why there are none, as far as the page knows. */
  emptyReason: EpgEmptyReason;
  loading?: boolean;
  /** The one that plays from the archive. */
  activeProgram: EpgProgram | null;
  /** What a folded panel shows: the programme that plays. */
  summary: EpgPanelSummary | null;
  archivePlaybackAvailable: boolean;
  archiveDownloadAvailable?: boolean;
  /** 0 when the archive has no known end. */
  archiveDays: number;
  /** Names source and channel: a programme's card left open while it changes has no effect. */
  archiveContextKey: string;
  /** Whether there is a full guide to open. */
  guideAvailable?: boolean;
  /** Where the programmes come from. */
  sourceLabel?: string;
}

/**
 * The programmes of the channel that a live page plays, in the view that the user has chosen. Content marked with
 * `epgToolbarAction` stands in the toolbar of the view.
 */
@Component({
  selector: 'app-live-guide-panel',
  template: `
    <span #toolbar class="toolbar"><ng-content select="[epgToolbarAction]" /></span>
    <ng-container #view />
  `,
  styleUrl: './live-guide-panel.component.scss',
  host: {
    '[class.list]': 'isList()',
    '[class.below-player]': 'isBelowPlayer()',
    '[class.collapsed]': 'isCollapsed()',
  },
})
export class LiveGuidePanelComponent {
  /** False where mpv or VLC play: the panel then has the page for itself and can't be folded. */
  readonly isBelowPlayer = input(true);

  readonly openGuide = output();

  private readonly programmes = inject(ChannelProgrammes);
  private readonly settings = inject(SettingsStore);
  private readonly router = inject(Router);
  private readonly view = viewChild.required('view', { read: ViewContainerRef });
  private readonly toolbar = viewChild.required<string, ElementRef<HTMLElement>>('toolbar', {
    read: ElementRef,
  });
  private readonly choice = signal(readLiveEpgPanelState());
  /** There the programmes would leave hardly any room for the picture, on telephones for the channels. */
  private readonly lowWindow = toSignal(
    inject(BreakpointObserver).observe('(max-height: 480px), (max-width: 640px) and (max-height: 800px)'),
    { requireSync: true },
  );
  protected readonly isList = computed(() => this.settings.resolvedEpgViewMode() === 'list');
  protected readonly isCollapsed = computed(() => {
    const state = this.choice() ?? (this.lowWindow().matches ? 'collapsed' : 'expanded');
    return this.isBelowPlayer() && state === 'collapsed';
  });

  constructor() {
    effect((onCleanup) => {
      const component: Type<EpgPanelView> = this.isList() ? EpgListViewComponent : EpgTimelineComponent;
      const view = this.view().createComponent(component, {
        bindings: this.bindings(),
        projectableNodes: [[this.toolbar().nativeElement]],
      });
      onCleanup(() => view.destroy());
    });
  }

  private bindings() {
    const ofGuide = <Name extends keyof LiveGuide>(name: Name, absent?: LiveGuide[Name]) =>
      inputBinding(name, () => this.programmes.guide()[name] ?? absent);
    return [
      ofGuide('channelName'),
      ofGuide('channelLogo'),
      ofGuide('programs'),
      ofGuide('emptyReason'),
      ofGuide('loading', false),
      ofGuide('activeProgram', null),
      ofGuide('summary', null),
      ofGuide('archivePlaybackAvailable'),
      ofGuide('archiveDownloadAvailable', false),
      ofGuide('archiveDays'),
      ofGuide('archiveContextKey'),
      ofGuide('guideAvailable', false),
      ofGuide('sourceLabel', ''),
      inputBinding('isLivePlayback', () => this.programmes.guide().activeProgram === null),
      inputBinding('offsetMinutes', this.settings.resolvedEpgOffsetMinutes),
      inputBinding('collapsed', this.isCollapsed),
      outputBinding<EpgProgramActivation>('programActivated', (event) => this.programmes.activate(event)),
      outputBinding('returnToLive', () => this.programmes.returnToLive()),
      outputBinding('openGuide', () => this.openGuide.emit()),
      outputBinding('retry', () => this.programmes.retry()),
      outputBinding('openEpgSettings', () => void this.router.navigate(['/workspace/settings/epg'])),
      outputBinding<boolean>('collapsedChange', (isCollapsed) => this.collapse(isCollapsed)),
    ];
  }

  private collapse(isCollapsed: boolean): void {
    if (!this.isBelowPlayer()) return;
    const choice = isCollapsed ? 'collapsed' : 'expanded';
    this.choice.set(choice);
    saveLiveEpgPanelState(choice);
  }
}
