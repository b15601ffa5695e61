/** Refusals of a guide or playlist source that the user may override. */
export const SECURITY_ERROR_CODES = {
  EpgPrivateNetworkBlocked: 'epg-private-network-blocked',
  InvalidTlsCertificate: 'invalid-tls-certificate',
} as const;

const REMOTE = /^https?:\/\/[^\s"]+$/i;
/** A file URL, an absolute path, a path on a drive, a share on the network. */
const LOCAL = /^(?:file:\/\/[^\s"]+$|\/.|[a-z]:[\\/]|\\\\[^\\]+\\[^\\])/i;

/** Whether a guide lies on the web or in a local file; nothing for a text that names neither. */
export function epgSourceReferenceKind(value: string): 'remote' | 'local' | undefined {
  const reference = value.trim();
  if (REMOTE.test(reference)) return 'remote';
  return LOCAL.test(reference) ? 'local' : undefined;
}

export function isRemoteEpgSource(value: string | null | undefined): boolean {
  return epgSourceReferenceKind(value ?? '') === 'remote';
}

/** Form validator of a guide source; an empty field is valid. */
export function epgSourceReferenceValidator(control: {
  readonly value: unknown;
}): { epgSourceReference: true } | null {
  const { value } = control;
  if (typeof value !== 'string' || value.trim() === '' || epgSourceReferenceKind(value)) return null;
  return { epgSourceReference: true };
}

/** The form in which trusted hosts are kept and compared. */
export function normalizeHost(host: string): string {
  return host
    .trim()
    .toLowerCase()
    .replace(/^\[(.*)\]$/, '$1');
}
