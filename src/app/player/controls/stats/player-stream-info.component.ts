import { Component, computed, effect, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import type { PlayerStreamStats, PlayerStreamStatsSource } from '../../controller/player-controller';
import { buildStreamStatsRows } from './stream-stats-rows';

const SAMPLE_MS = 1000;

/** The figures of the stream, measured as long as this is on the screen. */
@Component({
  selector: 'app-player-stream-info',
  template: `
    <h2>{{ name() }}</h2>
    <dl>
      @for (row of rows(); track row.labelKey) {
        <div>
          <dt>{{ row.labelKey | translate }}</dt>
          <dd>{{ row.value }}</dd>
        </div>
      }
    </dl>
    @if (rows().length === 0) {
      <p>{{ 'EMBEDDED_MPV.PLAYER.STATS_UNAVAILABLE' | translate }}</p>
    }
  `,
  styleUrl: './player-stream-info.component.scss',
  // In a small player it scrolls, for the keyboard as well.
  host: { role: 'region', tabindex: '0', '[attr.aria-label]': 'name()' },
  imports: [TranslatePipe],
})
export class PlayerStreamInfoComponent {
  readonly source = input<PlayerStreamStatsSource>();

  private readonly translate = injectTranslator();
  protected readonly name = computed(() => this.translate('EMBEDDED_MPV.PLAYER.STREAM_INFO'));

  private readonly stats = signal<PlayerStreamStats | null>(null);
  protected readonly rows = computed(() => buildStreamStatsRows(this.stats()));

  constructor() {
    effect((onCleanup) => {
      const source = this.source();
      attempt(() => source?.reset?.());
      const sample = (): void => this.stats.set(attempt(() => source?.sample()) ?? null);
      sample();
      const timer = setInterval(sample, SAMPLE_MS);
      onCleanup(() => clearInterval(timer));
    });
  }
}

/** An engine that fails to tell something has nothing to tell. */
function attempt<Value>(action: () => Value): Value | undefined {
  try {
    return action();
  } catch {
    return undefined;
  }
}
