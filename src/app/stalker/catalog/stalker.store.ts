import { signalStore } from '@ngrx/signals';
import { withStalkerPortal } from './with-stalker-portal';

/** The catalogue of the open Stalker portal. */
export const StalkerStore = signalStore({ providedIn: 'root' }, withStalkerPortal());
export type StalkerStore = InstanceType<typeof StalkerStore>;
