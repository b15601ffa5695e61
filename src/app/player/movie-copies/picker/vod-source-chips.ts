import type { SourceTag, VodSourceCandidate, VodSourceEntry } from '../vod-source';

/** A fact about a copy. It shows its text or the translation of its key. */
export interface VodSourceTagChip {
  id: 'portal' | (typeof FACTS)[number] | 'match' | 'probe';
  tone: 'neutral' | 'ok' | 'warn' | 'bad';
  text?: string;
  labelKey?: string;
  prefix?: string;
  suffix?: string;
  icon?: string;
  spinner?: boolean;
}

const FACTS = ['quality', 'codec', 'container', 'audio'] as const;

const PORTAL_TYPE_LABELS: Readonly<Record<VodSourceCandidate['portalType'], string>> = {
  xtream: 'Xtream',
  stalker: 'Stalker',
  m3u: 'M3U',
};

const VOD_SOURCE_PROBE_KEYS = {
  ok: 'PORTALS.MULTI_SOURCE.PROBE_OK',
  fail: 'PORTALS.MULTI_SOURCE.PROBE_FAIL',
  checking: 'PORTALS.MULTI_SOURCE.PROBE_CHECKING',
  byTitle: 'PORTALS.MULTI_SOURCE.MATCH_BY_TITLE',
} as const;

export function buildVodSourceTags(source: VodSourceEntry): VodSourceTagChip[] {
  return [
    { id: 'portal', tone: 'neutral', text: PORTAL_TYPE_LABELS[source.portalType] },
    ...factChips(source, () => true),
    ...stateChips(source),
  ];
}

/** Only the facts by which a copy differs from the one that it is listed under. */
export function buildVodSourceDiffTags(source: VodSourceEntry, primary: VodSourceEntry): VodSourceTagChip[] {
  return [...factChips(source, (fact, { value }) => value !== primary[fact]?.value), ...stateChips(source)];
}

/** Whether the copy answers; nothing while that is not known. */
export function probeStatusTag({ probe }: VodSourceEntry): VodSourceTagChip[] {
  switch (probe.status) {
    case 'probing':
      return [{ id: 'probe', tone: 'neutral', labelKey: VOD_SOURCE_PROBE_KEYS.checking, spinner: true }];
    case 'ok': {
      const latency = formatProbeLatency(probe.latencyMs);
      return [
        {
          id: 'probe',
          tone: 'ok',
          labelKey: VOD_SOURCE_PROBE_KEYS.ok,
          icon: 'check',
          suffix: latency && `· ${latency}`,
        },
      ];
    }
    case 'fail':
      return [{ id: 'probe', tone: 'bad', labelKey: VOD_SOURCE_PROBE_KEYS.fail, icon: 'close' }];
    default:
      return [];
  }
}

/** In seconds; nothing when the time is not known. */
function formatProbeLatency(latencyMs: number | undefined): string | undefined {
  return latencyMs !== undefined && latencyMs >= 0 ? `${(latencyMs / 1000).toFixed(1)}s` : undefined;
}

/** A check also tells what is not known about the file. */
export function vodSourceNeedsProbe(source: VodSourceEntry): boolean {
  const { status } = source.probe;
  return status !== 'probing' && (isUnchecked(source) || FACTS.some((fact) => !source[fact]));
}

export function isUnchecked({ probe }: VodSourceEntry): boolean {
  return probe.status === 'idle' || probe.status === 'unknown';
}

/** Stands for a playlist where there is no picture. */
export function sourceInitials(name: string): string {
  return [...name.trim()].slice(0, 2).join('').toUpperCase() || '?';
}

type Fact = (typeof FACTS)[number];

function factChips(
  source: VodSourceCandidate,
  isWanted: (fact: Fact, tag: SourceTag) => boolean,
): VodSourceTagChip[] {
  return FACTS.flatMap((id): VodSourceTagChip[] => {
    const tag = source[id];
    if (!tag || !isWanted(id, tag)) return [];
    const isGuess = tag.provenance === 'parsed';
    return [{ id, text: tag.value, tone: isGuess ? 'warn' : 'neutral', prefix: isGuess ? '~' : undefined }];
  });
}

function stateChips(source: VodSourceEntry): VodSourceTagChip[] {
  const { matchConfidence, year } = source;
  const match: VodSourceTagChip = {
    id: 'match',
    tone: 'warn',
    prefix: '~',
    labelKey: VOD_SOURCE_PROBE_KEYS.byTitle,
    suffix: year === null ? undefined : `· ${year}`,
  };
  return [...(matchConfidence === 'fuzzy' ? [match] : []), ...probeStatusTag(source)];
}
