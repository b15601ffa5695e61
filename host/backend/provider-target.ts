/** The id stays valid over restarts, and proves nothing: the address is checked at every use. */
export function toTargetId(url: URL): string {
  return Buffer.from(url.href).toString('base64url');
}

export function readTargetId(id: string): URL | null {
  return URL.parse(Buffer.from(id, 'base64url').toString());
}
