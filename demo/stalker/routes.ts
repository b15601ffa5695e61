/*
 * Binds the portal's addresses to `Portal.answer`: `load.php` asks for a session by itself,
 * `portal.php` only by habit; links add their own routes.
 */
import { send } from '../http.ts';
import type { Route } from '../http.ts';
import type { Portal } from './portal.ts';

export const stalkerRoutes = (portal: Portal): Route[] => [
  [/^\/portal\.php$/, (exchange) => portal.answer(exchange, false)],
  [/^(?:\/stalker_portal)?\/server\/load\.php$/, (exchange) => portal.answer(exchange, true)],
  [
    /^(?:\/stalker_portal)?\/c\/?(?:index\.html)?$/,
    (exchange) =>
      send(exchange, 'text/html', '<!doctype html><title>Portal</title><h1>For set-top boxes</h1>'),
  ],
  ...portal.links.routes(),
];
