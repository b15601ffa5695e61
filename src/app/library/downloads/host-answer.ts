import type { DownloadActionResult } from '~common/downloads/download';
import type { Logger } from '~/core/logging/logger';

/** What an operation of the host came to; one that rejects has failed, with its message. */
export async function answerOf(
  call: () => Promise<DownloadActionResult>,
  name: string,
  logger: Logger,
): Promise<DownloadActionResult> {
  try {
    return await call();
  } catch (error) {
    logger.error(`${name} failed:`, error);
    return { success: false, error: error instanceof Error ? error.message : String(error) };
  }
}
