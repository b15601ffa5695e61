import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { isMissingPart } from '~/core/missing-part';
import { ProgramReloadService } from './program-reload.service';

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
    if (isMissingPart(error)) this.injector.get(ProgramReloadService).tellMissingPart();
  }
}
