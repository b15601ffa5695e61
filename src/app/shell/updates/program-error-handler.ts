import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { ProgramReloadService } from './program-reload.service';

/** As the browsers say it, and the framework for a deferred part of a page. */
const MISSING_PART = /dynamically imported module|importing a module script|NG0?750/i;

/** Also tells the user when a part of the program can't be had; its button would seem dead. */
@Injectable()
export class ProgramErrorHandler extends ErrorHandler {
  private readonly injector = inject(Injector);

  constructor() {
    super();
    // Most parts are loaded by functions that nobody waits for.
    addEventListener('unhandledrejection', ({ reason }) => this.tell(reason));
  }

  override handleError(error: unknown): void {
    super.handleError(error);
    this.tell(error);
  }

  private tell(error: unknown): void {
    if (error instanceof Error && MISSING_PART.test(error.message)) {
      this.injector.get(ProgramReloadService).tellMissingPart();
    }
  }
}
