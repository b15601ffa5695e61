import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** The root component. */
@Component({
  selector: 'app-root',
  template: `
    <main class="start">
      <img src="assets/icons/tivox.svg" alt="" width="72" height="72" />
      <h1>Tivox</h1>
    </main>
    <router-outlet />
  `,
  styleUrl: './app.component.scss',
  imports: [RouterOutlet],
})
export class AppComponent {}
