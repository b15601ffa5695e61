import { guideLookupOperations } from './guide-lookup.ts';
import { guideSearchOperations } from './guide-search.ts';

/** What pages can ask of the stored guides, under the thread that answers. `GuideSources` does the rest. */
export const guideOperations = {
  read: { ...guideLookupOperations.read, ...guideSearchOperations.read },
};
