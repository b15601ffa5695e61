import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { CategoryViewComponent } from '~/widgets/categories/category-view.component';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';

/** The categories in the side panel. */
@Component({
  selector: 'app-workspace-context-category-view',
  templateUrl: '../../widgets/categories/category-view.component.html',
  styleUrl: '../../widgets/categories/category-view.component.scss',
  imports: [FocusableDirective, PlaylistErrorViewComponent, TranslatePipe],
})
export class WorkspaceContextCategoryViewComponent extends CategoryViewComponent {}
