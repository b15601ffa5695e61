import type { UpdateChannel } from '~common/settings/app-settings';
import { compareVersions, isPrereleaseName, parseVersion } from '~/core/release-versions';

/**
 * Where each channel's releases are published: the list as JSON, and the page for people. Without them nothing is
 * asked and no link is shown.
 */
export const RELEASE_LISTS: Readonly<Record<UpdateChannel, { json?: string; page?: string }>> = {
  stable: {},
  nightly: {},
};

/** Three numbers and the identifiers of a pre-release, as in `v1.2.0-nightly.5+build`. */
const SEMANTIC_VERSION = /^v?\d+\.\d+\.\d+(?:-([\da-z-]+(?:\.[\da-z-]+)*))?(?:\+[\da-z.-]+)?$/i;

export function releaseChannelOfVersion(version: string): UpdateChannel {
  const [, prerelease = ''] = SEMANTIC_VERSION.exec(version.trim()) ?? [];
  return prerelease.split('.')[0] === 'nightly' ? 'nightly' : 'stable';
}

export function releasesPageUrlForChannel(channel: UpdateChannel): string | undefined {
  return RELEASE_LISTS[channel].page;
}

export function isReleaseNotesNotFoundMessage(message: string): boolean {
  return message.includes('Release notes were not found for');
}

/** The name of the stable release that was created last, from a published list. */
export function newestStableRelease(releases: unknown): string | undefined {
  return releasesOf(releases)
    .filter(({ name }) => !isPrereleaseName(name) && parseVersion(name)?.prerelease === false)
    .reduce<Release | undefined>((newest, release) => {
      return newest && newest.createdAt >= release.createdAt ? newest : release;
    }, undefined)?.name;
}

/** Whether the first version is older; null when one of them can't be read. */
export function isOlderVersion(version: string, than: string): boolean | null {
  const [a, b] = [parseVersion(version), parseVersion(than)];
  return a && b && compareVersions(a, b) < 0;
}

interface Release {
  name: string;
  /** Epoch milliseconds. */
  createdAt: number;
}

function releasesOf(value: unknown): Release[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry: { name?: unknown; created_at?: unknown } | null) => {
    const createdAt = Date.parse(String(entry?.created_at));
    return typeof entry?.name === 'string' && !Number.isNaN(createdAt)
      ? [{ name: entry.name, createdAt }]
      : [];
  });
}
