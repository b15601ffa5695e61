import type { Provider } from '@angular/core';
import { MAT_FORM_FIELD_DEFAULT_OPTIONS } from '@angular/material/form-field';

/**
 * How fields look. To be provided by each component that has some: provided for the whole program, it would make the
 * first page wait for everything that belongs to forms.
 */
export const FORM_FIELD_LOOK: Provider = {
  provide: MAT_FORM_FIELD_DEFAULT_OPTIONS,
  useValue: { appearance: 'outline', subscriptSizing: 'dynamic' },
};
