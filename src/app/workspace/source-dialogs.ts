import { InjectionToken, type Type } from '@angular/core';

/** Dialogs about a source, each loaded on first use. */
export interface SourceDialogs {
  xtreamAccount?: () => Promise<Type<unknown>>;
  stalkerAccount?: () => Promise<Type<unknown>>;
  /** Chooses which categories of an Xtream source are shown and which are locked. */
  xtreamCategories?: () => Promise<Type<unknown>>;
}

export const SOURCE_DIALOGS = new InjectionToken<SourceDialogs>('SOURCE_DIALOGS', {
  factory: () => ({
    xtreamAccount: () =>
      import('~/xtream/account/account-info.component').then((m) => m.AccountInfoComponent),
    stalkerAccount: () =>
      import('~/stalker/account/stalker-account-info.component').then((m) => m.StalkerAccountInfoComponent),
    xtreamCategories: () =>
      import('~/xtream/categories/category-management-dialog.component').then(
        (m) => m.CategoryManagementDialogComponent,
      ),
  }),
});
