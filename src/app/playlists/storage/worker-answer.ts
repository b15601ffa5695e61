import type { PlaylistMeta } from '~common/playlists/playlist';
import { PlaylistRequestError } from './parsed-playlist-request';
import type { NewM3uSource } from './playlist-storage';

// No Angular here: pages and workers share this file.

/** What the page sends to the worker: a new list, or stored ones to read again. */
export type IntakeRequest = { backendUrl: string } & ({ add: NewM3uSource } | { refresh: PlaylistMeta[] });

export type IntakeAnswer<Result> = { result: Result } | { failure: FailureRecord };

/** An error as it goes from the worker to the page: copies of errors lose all but their message. */
export interface FailureRecord {
  message: string;
  status?: number;
  code?: string;
}

export function toFailureRecord(error: unknown): FailureRecord {
  const { message = String(error), status, code } = (error ?? {}) as Partial<PlaylistRequestError>;
  return {
    message,
    ...(typeof status === 'number' && { status }),
    ...(typeof code === 'string' && { code }),
  };
}

export function toError({ message, status, code }: FailureRecord): Error {
  return new PlaylistRequestError(message, status, code);
}
