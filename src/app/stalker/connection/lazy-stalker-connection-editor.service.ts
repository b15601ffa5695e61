import { inject, Injectable, Injector } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type {
  StalkerConnectionResolution,
  StalkerPlaylistConnectionEditor,
} from '~/playlists/stalker-connection-editor';

/** The connection editor, loaded when the first connection is edited. */
@Injectable({ providedIn: 'root' })
export class LazyStalkerConnectionEditorService implements StalkerPlaylistConnectionEditor {
  private readonly injector = inject(Injector);
  private editor?: Promise<StalkerPlaylistConnectionEditor>;

  async resolveConnection(
    ...edit: Parameters<StalkerPlaylistConnectionEditor['resolveConnection']>
  ): Promise<StalkerConnectionResolution> {
    return (await this.loaded()).resolveConnection(...edit);
  }

  async applyResolvedConnection(
    ...edit: Parameters<StalkerPlaylistConnectionEditor['applyResolvedConnection']>
  ): Promise<PlaylistMeta> {
    return (await this.loaded()).applyResolvedConnection(...edit);
  }

  protected async load(): Promise<StalkerPlaylistConnectionEditor> {
    const { AppStalkerPlaylistConnectionEditorService } = await import('./stalker-connection-editor.service');
    return this.injector.get(AppStalkerPlaylistConnectionEditorService);
  }

  /** A failed load is tried again at the next call. */
  private loaded(): Promise<StalkerPlaylistConnectionEditor> {
    this.editor ??= this.load().catch((error: unknown) => {
      this.editor = undefined;
      throw error;
    });
    return this.editor;
  }
}
