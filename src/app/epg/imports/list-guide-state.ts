import type { EpgImportProgress } from '~common/guide-records';
import type { EpgEmptyReason } from '../panel/epg-panel';
import { isActionableSecurityError } from './epg-progress.service';

/** Why a channel of an M3U list has no programmes, as far as the imports of its guides tell. */
export function describeListGuide(
  sourceUrls: readonly string[],
  imports: readonly EpgImportProgress[],
): { emptyReason: EpgEmptyReason; loading: boolean } {
  if (sourceUrls.length === 0) return { emptyReason: 'm3u-needs-setup', loading: false };
  const own = imports.filter(({ url }) => sourceUrls.includes(url));
  return {
    emptyReason: own.some(isActionableSecurityError) ? 'source-not-allowed' : 'none',
    loading: own.some(({ status }) => status === 'loading' || status === 'queued'),
  };
}
