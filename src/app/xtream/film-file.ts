import type { XtreamVodInfo, XtreamVodStream } from '~common/portals/xtream-answers';
import { resolveVodStreamSource } from '~/playlists/xtream/stream-addresses';

/** The file of a film. Some servers name its container only in the list of its category, others nowhere. */
export async function findFilmFile(
  known: readonly (XtreamVodInfo | XtreamVodStream | null | undefined)[],
  askList: () => Promise<XtreamVodStream | null>,
): Promise<XtreamVodInfo> {
  const files = known.map(resolveVodStreamSource);
  if (!files.some((file) => file?.containerExtension))
    files.push(resolveVodStreamSource(await askList().catch(() => null)));
  return {
    movie_data: {
      stream_id: files.find((file) => file)?.streamId,
      container_extension: files.find((file) => file?.containerExtension)?.containerExtension,
    },
  };
}
