import type { DbOperationEvent, OpResult } from '../../common/bridge/bridge-records.ts';
import type { Database, JsonBytes } from './database.ts';

/** `read` answers quick queries, `catalogue` those with a whole catalogue in their answer, `write` alone writes. */
export type DatabaseThread = 'read' | 'catalogue' | 'write';

/** How far a long operation has come. Outside of a transaction others get their turn after each step. */
export type Step = Pick<DbOperationEvent, 'phase' | 'current' | 'increment' | 'total'>;
export type LongOperation<Answer> = Generator<Step | undefined, Answer, void>;

/** An operation of the bridge as a plain function. */
export type DatabaseOperation<Operation> = Operation extends (...args: infer Args) => Promise<infer Answer>
  ? (database: Database, ...args: Args) => Answer | JsonBytes<Answer> | LongOperation<Answer>
  : never;

/** Operations of a family under the thread that runs them; one that the family doesn't have does not compile. */
export type OperationsByThread<Family> = Partial<
  Record<DatabaseThread, { [Name in keyof Family]?: DatabaseOperation<Family[Name]> }>
>;

export const SUCCESS: OpResult = { success: true };

/** After so many rows a long operation reports and can be cancelled. */
export const ROWS_IN_A_STEP = 500;

export function* inSteps<Item>(items: readonly Item[], most = ROWS_IN_A_STEP): Generator<readonly Item[]> {
  for (let at = 0; at < items.length; at += most) yield items.slice(at, at + most);
}
