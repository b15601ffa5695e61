import { Directionality } from '@angular/cdk/bidi';
import { DestroyRef, DOCUMENT, effect, inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { writeLocalJson } from '~/core/storage/local-storage';
import { followLanguage } from './formats';
import { textDirection, toIntlLocale } from './locale-codes';
import { savePreferredLanguage } from './preferred-language';

/** Read by `first-paint.js`, for a start that can't load its texts. */
const START_FAILURE_KEY = 'tivox:start-failure';

/** Switches the interface to a language. The document says which one it is, and in which direction it is written. */
@Injectable({ providedIn: 'root' })
export class DateLocalesService {
  private readonly translations = inject(TranslateService);
  private readonly choices = createLatestRequestTracker();

  constructor() {
    followLanguage(this.translations.currentLang);
    inject(DestroyRef).onDestroy(() => followLanguage());
    const { documentElement } = inject(DOCUMENT);
    const directionality = inject(Directionality);
    effect(() => {
      const language = this.translations.currentLang() ?? 'en';
      const direction = textDirection(language);
      documentElement.lang = toIntlLocale(language);
      documentElement.dir = direction;
      // The component kit reads the document only once.
      directionality.valueSignal.set(direction);
      directionality.change.emit(direction);
    });
  }

  /**
   * Shows a language when its texts are there, and begins with it at the next start. The latest
   * choice wins. Answers false when the texts can't be had; the language then stays as it was.
   */
  async use(language: string): Promise<boolean> {
    const choice = this.choices.start();
    try {
      await firstValueFrom(this.translations.use(language));
    } catch {
      return false;
    }
    if (this.choices.isLatest(choice)) {
      savePreferredLanguage(language);
      const texts = ['STARTUP.NOT_LOADED', 'RETRY'].map((key): string => this.translations.instant(key));
      writeLocalJson(START_FAILURE_KEY, [toIntlLocale(language), ...texts]);
    }
    return true;
  }
}
