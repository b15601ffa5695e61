import { computed, inject, Injectable } from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import type { WorkspaceSection } from '~/navigation/workspace-route';
import { PortalStores } from '~/navigation/portal-stores';
import type { SourceImports } from '~/navigation/workspace-frame';
import { railSectionLabelKey } from '../rail/rail-links';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { xtreamImportPhase } from './import-phases';

/** These show the catalogue, so they wait for it. */
const CATALOG_SECTIONS: (WorkspaceSection | null)[] = ['vod', 'live', 'series', 'search', 'recently-added'];

/** How far the import of an Xtream source is. */
@Injectable()
export class XtreamImportStateService implements SourceImports {
  private readonly runtime = inject(RuntimeService);
  private readonly routeState = inject(WorkspaceRouteStateService);
  private readonly xtream = inject(PortalStores).xtream;
  private readonly translate = this.routeState.translateText;

  private readonly sessionId = computed(() => this.xtream()?.activeImportSessionId() ?? null);
  readonly isImportRunning = computed(
    () => this.sessionId() !== null && !this.xtream()?.contentInitBlockReason(),
  );
  readonly isCancellingXtreamImport = computed(() => this.xtream()?.isCancellingImport() ?? false);
  readonly canCancelXtreamImport = computed(
    () => this.runtime.isDesktopShell && this.sessionId() !== null && !this.isCancellingXtreamImport(),
  );

  readonly showXtreamImportOverlay = computed(
    () =>
      this.routeState.currentContext()?.provider === 'xtreams' &&
      CATALOG_SECTIONS.includes(this.routeState.currentSection()) &&
      this.isImportRunning(),
  );

  readonly xtreamActiveImportCount = computed(() => this.xtream()?.activeImportCurrentCount() ?? 0);
  readonly xtreamActiveItemsToImport = computed(() => this.xtream()?.activeImportTotalCount() ?? 0);

  private readonly phase = computed(() => xtreamImportPhase(this.xtream()?.currentImportPhase() ?? null));
  readonly xtreamImportPhaseTone = computed(() => this.phase()?.tone);
  readonly xtreamImportPhaseLabel = computed(() => this.textOf(this.phase()?.labelKey));
  readonly xtreamImportDetailLabel = computed(() => this.textOf(this.phase()?.detailKey));
  readonly xtreamImportSourceLabel = computed(() => {
    const tone = this.xtreamImportPhaseTone();
    return this.textOf(tone && `WORKSPACE.SHELL.XTREAM_IMPORT_${tone.toUpperCase()}_BADGE`);
  });
  readonly xtreamImportTitleLabel = computed(() => this.translate('WORKSPACE.SHELL.XTREAM_IMPORT_TITLE'));
  readonly xtreamImportTypeLabel = computed(() => {
    const type = this.xtream()?.activeImportContentType();
    return this.textOf(type && railSectionLabelKey('xtreams', type));
  });

  readonly xtreamImportProgressLabel = computed(() => {
    const total = this.xtreamActiveItemsToImport();
    if (total === 0) return '';
    const type = this.xtreamImportTypeLabel();
    const current = this.xtreamActiveImportCount();
    return type && this.translate('WORKSPACE.SHELL.XTREAM_IMPORT_PROGRESS', { type, current, total });
  });

  isSourceBusy(playlistId: string): boolean {
    const store = this.xtream();
    return store !== null && store.isImporting() && store.playlistId() === playlistId;
  }

  cancelXtreamImport(): void {
    this.xtream()?.cancelImport();
  }

  private textOf(key: string | null | undefined): string {
    return key ? this.translate(key) : '';
  }
}
