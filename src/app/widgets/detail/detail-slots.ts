import { Directive, inject, TemplateRef } from '@angular/core';

// The templates that a page gives the detail frame. Tags and facts are drawn a second time below a running player.

@Directive({ selector: '[appDetailTags]' })
export class DetailTagsDirective {
  readonly templateRef = inject<TemplateRef<unknown>>(TemplateRef);
}

@Directive({ selector: '[appDetailMeta]' })
export class DetailMetaDirective {
  readonly templateRef = inject<TemplateRef<unknown>>(TemplateRef);
}

@Directive({ selector: '[appDetailActions]' })
export class DetailActionsDirective {
  readonly templateRef = inject<TemplateRef<unknown>>(TemplateRef);
}
