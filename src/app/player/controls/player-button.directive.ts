import { Directive, effect, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { injectTranslator } from '~/core/locale/translator';

/**
 * A button over the picture; its value is the last part of its name's translation key. A disabled one keeps the focus,
 * so that a short wait does not throw the keyboard out of the controls; whoever handles its click checks by itself.
 * `player-button.scss` has its look.
 */
@Directive({
  selector: 'button[playerButton]',
  host: {
    class: 'player-button',
    type: 'button',
    '[attr.aria-label]': 'name()',
    '[attr.aria-disabled]': 'isDisabled() || null',
  },
  hostDirectives: [{ directive: MatTooltip, inputs: ['matTooltipDisabled'] }],
})
export class PlayerButtonDirective {
  readonly playerButton = input.required<string>();
  readonly nameValues = input<Record<string, unknown>>();
  readonly isDisabled = input(false);

  private readonly translate = injectTranslator();

  constructor() {
    const tooltip = inject(MatTooltip);
    tooltip.position = 'above';
    effect(() => (tooltip.message = this.name()));
  }

  protected name(): string {
    return this.translate(`EMBEDDED_MPV.PLAYER.${this.playerButton()}`, this.nameValues());
  }
}
