import type { DownloadActionResult } from '~common/downloads/download';
import { translateHostText } from '~/core/locale/host-text';
import type { Translator } from '~/core/locale/translator';
import type { Logger } from '~/core/logging/logger';

/** What an operation of the host came to, with its error in the user's language; one that rejects has failed. */
export async function answerOf(
  call: () => Promise<DownloadActionResult>,
  name: string,
  logger: Logger,
  translate: Translator,
): Promise<DownloadActionResult> {
  try {
    const answer = await call();
    return answer.error ? { ...answer, error: translateHostText(answer.error, translate) } : answer;
  } catch (error) {
    logger.error(`${name} failed:`, error);
    const message = error instanceof Error ? error.message : String(error);
    return { success: false, error: translateHostText(message, translate) };
  }
}
