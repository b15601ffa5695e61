import { safeDecodeUriComponent } from '~common/text/loose-values';

/** A guide source in short: its host and the name of its file. */
export function formatEpgSourceDisplayUrl(source: string): string {
  const url = URL.canParse(source) ? new URL(source) : null;
  const isLocal = !url?.hostname || url.protocol === 'file:';
  const path = !url || (isLocal && url.protocol !== 'file:') ? source : url.pathname;
  const parts = path.split(isLocal ? /[/\\]/ : '/').filter((part) => part !== '');
  const file = safeDecodeUriComponent(parts.at(-1) ?? '');

  if (!isLocal) return [url.hostname, ...(parts.length > 1 ? ['…'] : []), ...(file ? [file] : [])].join('/');
  return parts.length > 1 ? `…/${file}` : source;
}
