import type { RecordingItem } from '~common/downloads/recording';

/** Undefined while it runs, and when its times make no sense. */
export function recordingDurationSeconds({ startedAt, endedAt }: RecordingItem): number | undefined {
  const seconds = Math.floor((Date.parse(endedAt ?? '') - Date.parse(startedAt)) / 1000);
  return seconds > 0 ? seconds : undefined;
}

/** "1 h 30 min"; at least one minute. */
export function formatRecordingDuration(seconds = 0): string {
  if (seconds <= 0) return '';
  const minutes = Math.max(1, Math.round(seconds / 60));
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return [hours > 0 ? `${hours} h` : '', rest > 0 ? `${rest} min` : ''].filter(Boolean).join(' ');
}

/** The clock of a running recording: "01:05", "1:02:05". */
export function formatElapsedClock(startedAt: string, now: number): string {
  const seconds = Math.max(0, Math.floor((now - Date.parse(startedAt)) / 1000)) || 0;
  const parts = [Math.floor((seconds % 3600) / 60), seconds % 60].map((part) =>
    String(part).padStart(2, '0'),
  );
  const hours = Math.floor(seconds / 3600);
  return [...(hours > 0 ? [hours] : []), ...parts].join(':');
}
