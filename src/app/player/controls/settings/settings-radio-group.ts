/*
 * Makes a set of buttons act as one radio group with a moving tab stop. Each button reports its
 * focus to the group, which derives the tab stop from it, and each button reads that back for its
 * tabindex. A key picks a target among the enabled buttons, then focuses and clicks it, so the
 * choice itself is left to whatever listens for the button's click.
 */
import {
  booleanAttribute,
  computed,
  contentChildren,
  Directive,
  ElementRef,
  inject,
  input,
  signal,
  type Signal,
} from '@angular/core';
import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';

/** A list of options with one tab stop. The arrow keys move through it and choose at the same time. */
@Directive({
  selector: '[appSettingsRadioGroup]',
  host: { role: 'radiogroup', '(keydown)': 'onKey($event)', '(focusout)': 'onFocusOut($event)' },
})
export class SettingsRadioGroupDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly options = contentChildren(SettingsRadioDirective, { descendants: true });

  readonly focused = signal<SettingsRadioDirective | null>(null);
  /**
   * The focused option wins, then the chosen one, then the first, so there is a tab stop even when
   * nothing is chosen.
   */
  readonly tabStop: Signal<SettingsRadioDirective | undefined> = computed(() => {
    const options = this.options();
    return (
      options.find((option) => option === this.focused()) ??
      options.find((option) => option.appSettingsRadio()) ??
      options.at(0)
    );
  });

  protected onFocusOut({ relatedTarget }: FocusEvent): void {
    // Focus that moves from option to option stays inside. Once it leaves, the chosen option is
    // the tab stop again.
    if (!this.host.contains(relatedTarget as Node | null)) this.focused.set(null);
  }

  protected onKey(event: KeyboardEvent): void {
    if (event.shiftKey || hasModifier(event)) return;
    const options = this.options().filter((option) => !option.isDisabled);
    const current = options.findIndex((option) => option === this.focused());
    const right = stepToRight(this.host);
    const targets: Readonly<Record<string, number>> = {
      ArrowDown: current + 1,
      ArrowUp: current - 1,
      ArrowRight: current + right,
      ArrowLeft: current - right,
      Home: 0,
      End: -1,
    };
    if (!Object.hasOwn(targets, event.key)) return;
    event.preventDefault();
    // The remainder and at() wrap around together. With four options, ArrowDown on the last gives
    // 4 % 4 = 0, the first, and ArrowUp on the first gives -1, which at() reads as the last.
    // Without enabled options the index is NaN and nothing is chosen.
    options.at(targets[event.key] % options.length)?.choose();
  }
}

/** A button as one option of such a list. Its value says whether it is the chosen one. */
@Directive({
  selector: 'button[appSettingsRadio]',
  host: {
    type: 'button',
    role: 'radio',
    '[attr.aria-checked]': 'appSettingsRadio()',
    '[attr.tabindex]': 'isTabStop() ? 0 : -1',
    '(focus)': 'group.focused.set(this)',
  },
})
export class SettingsRadioDirective {
  readonly appSettingsRadio = input(false, { transform: booleanAttribute });

  protected readonly group = inject(SettingsRadioGroupDirective);
  private readonly button = inject<ElementRef<HTMLButtonElement>>(ElementRef).nativeElement;
  protected readonly isTabStop = computed(() => this.group.tabStop() === this);

  get isDisabled(): boolean {
    return this.button.disabled;
  }

  choose(): void {
    // A click from code does not move the focus, so that is done separately.
    this.button.focus();
    this.button.click();
  }
}
