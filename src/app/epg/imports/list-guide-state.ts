import type { EpgEmptyReason } from '../panel/epg-panel';
import { type EpgProgressService, isActionableSecurityError } from './epg-progress.service';

/** Why a channel of an M3U list has no programmes, as far as the imports of its guides tell. */
export function describeListGuide(
  sourceUrls: readonly string[],
  { imports, failures }: Pick<EpgProgressService, 'imports' | 'failures'>,
): { emptyReason: EpgEmptyReason; loading: boolean } {
  if (sourceUrls.length === 0) return { emptyReason: 'm3u-needs-setup', loading: false };
  const own = imports().filter(({ url }) => sourceUrls.includes(url));
  const hasFailed = failures().some(({ url }) => sourceUrls.includes(url));
  return {
    emptyReason: own.some(isActionableSecurityError) ? 'source-not-allowed' : hasFailed ? 'error' : 'none',
    loading: own.some(({ status }) => status === 'loading' || status === 'queued'),
  };
}
