import type { ContentPlace } from '../content-place.ts';
import type { IsoText } from '../iso-text.ts';

export type RecordingStatus = 'recording' | 'completed' | 'interrupted' | 'failed';

export interface RecordingProgram {
  title: string;
  description?: string;
  /** Date and time as the guide gives them. */
  start: string;
  stop: string;
}

export interface RecordingItem {
  id: number;
  playlistId?: string;
  playlistName?: string;
  /** Of its channel; absent on recordings that belong to no source. */
  place?: ContentPlace;
  channelName: string;
  channelLogoUrl?: string;
  programTitle?: string;
  programDescription?: string;
  /** The programmes that the recording covers. */
  programs?: RecordingProgram[];
  startedAt: IsoText;
  /** Absent while recording. */
  endedAt?: IsoText;
  status: RecordingStatus;
  fileAvailability: 'available' | 'missing';
  filePath: string;
  fileSizeBytes?: number;
  errorMessage?: string;
}
