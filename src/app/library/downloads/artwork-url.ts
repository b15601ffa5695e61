const STREAM_FILE = /\.(?:m3u8?|mpd|mp4|mkv|mov|ts|webm)(?:$|[?#])/i;
const IMAGE_FILE = /\.(?:avif|bmp|gif|jpe?g|png|svg|webp)$/i;
const IMAGE_HOSTS = new Set(['image.tmdb.org', 'via.placeholder.com']);
const IMAGE_FOLDER = /^(?:backdrops?|covers?|getimage|images?|logos?|posters?|stills?)$/;

/** Folders of addresses that carry a login. */
const LOGIN_FOLDER = new RegExp(
  '^(?:access(?:key|token)|apikey|auth(?:entication|orization)?|cookie|credentials?|devicemac|key|mac(?:address)?|' +
    'oauth|passwo?r?d|privatekey|refreshtoken|secret(?:key)?|session|sig(?:nature)?|signingkey|token|username)$',
);
const LOGIN_PARAMETER = new RegExp(
  '^(?:auth|key|mac|sig)$|(?:auth|mac)$|authentication|authorization|cookie|credential|macaddress|oauth|password|' +
    'passwd|secret|session|signature|token|username|(?:access|api|private|secret|signing)key',
);

/** As names are compared: `api_key` is `apikey`. */
const plain = (text: string): string => text.toLowerCase().replace(/[^a-z0-9]/g, '');

/** The address of a picture as it is; undefined when it may be a stream, or carries a login. */
export function sanitizeArtworkUrl(text: string | null | undefined): string | undefined {
  const address = text?.trim() ?? '';
  const url = STREAM_FILE.test(address) ? null : URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol)) return undefined;
  const path = decodedPath(url);
  if (path === null || url.username || url.password || address.includes('#')) return undefined;

  const folders = path.split('/').filter(Boolean);
  const hasLogin =
    folders.some((folder) => LOGIN_FOLDER.test(plain(folder.split(/[=:]/, 1)[0]))) ||
    [...url.searchParams.keys()].some((name) => LOGIN_PARAMETER.test(plain(name)));
  const isImage =
    IMAGE_FILE.test(path) ||
    IMAGE_HOSTS.has(url.hostname) ||
    folders.some((folder) => IMAGE_FOLDER.test(plain(folder))) ||
    [...url.searchParams].some(
      ([name, value]) => /^(?:action|method)$/.test(plain(name)) && /^(?:getimage|image)$/.test(plain(value)),
    );
  return isImage && !hasLogin ? address : undefined;
}

function decodedPath({ pathname }: URL): string | null {
  try {
    return decodeURIComponent(pathname).replace(/\/+$/, '');
  } catch {
    return null;
  }
}
