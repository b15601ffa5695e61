export interface ReleaseVersion {
  major: number;
  minor: number;
  patch: number;
  prerelease: boolean;
}

const PRERELEASE_NAME_MARKERS = ['beta', 'alpha', 'rc', 'preview', 'dev', 'canary', 'nightly'];

/** The first version number in a release name; whatever follows it without a blank marks a pre-release. */
export function parseVersion(text: string): ReleaseVersion | null {
  const match = /(\d+)(?:\.(\d+))?(?:\.(\d+))?([-+]?[a-z\d.-]+)?/i.exec(text);
  if (!match) return null;
  const [, major, minor = 0, patch = 0, suffix] = match;
  return {
    major: Number(major),
    minor: Number(minor),
    patch: Number(patch),
    prerelease: suffix !== undefined,
  };
}

/** Negative when `a` is older. Pre-releases count as their release. */
export function compareVersions(a: ReleaseVersion, b: ReleaseVersion): number {
  return a.major - b.major || a.minor - b.minor || a.patch - b.patch;
}

/** Rather sorts out one release too many: the markers count inside words as well. */
export function isPrereleaseName(name: string): boolean {
  const lowerCase = name.toLowerCase();
  return PRERELEASE_NAME_MARKERS.some((marker) => lowerCase.includes(marker));
}
