/*
 * Builds a snapshot of figures for a playing video whenever it is sampled. The element and the
 * report of its engine are fetched anew through callbacks each time, so both may be absent or
 * change between samples. The one thing remembered from sample to sample is the count of shown
 * frames with its time, from which the frame rate is derived. Thus the first sample, and the first
 * after a reset, has no rate.
 */
import type { PlayerStreamStats, PlayerStreamStatsSource } from '../controller/player-controller';
import type { PlayerEngineStats } from '../controller/player-engine-hooks';

/** Frames counted over a shorter time say little about their rate. */
const SHORTEST_MEASURE_SECONDS = 0.25;
/** A position just before a buffered range counts as within. */
const BUFFER_TOLERANCE_SECONDS = 0.25;

interface FrameSample {
  shownFrames: number;
  /** In milliseconds. */
  time: number;
}

/** Figures of a playing video: what the element measures, and what its engine knows about the stream. */
export class HtmlVideoStreamStats implements PlayerStreamStatsSource {
  private last: FrameSample | null = null;

  constructor(
    private readonly video: () => HTMLVideoElement | undefined,
    private readonly engineStats: () => PlayerEngineStats | null | undefined,
  ) {}

  reset(): void {
    this.last = null;
  }

  sample(): PlayerStreamStats | null {
    const video = this.video();
    if (!video) return null;
    // Without a report the figures that only the engine knows become null, while those of the
    // element are still given.
    const engine = this.engineStats() ?? {};
    const quality = video.getVideoPlaybackQuality();
    // The element reports a size of 0 until it knows its picture, hence || and not ?? for width
    // and height.
    return {
      width: video.videoWidth || engine.width || null,
      height: video.videoHeight || engine.height || null,
      fps: this.measureFrameRate(video, quality),
      nominalFps: engine.nominalFps ?? null,
      streamBitrateBps: engine.streamBitrateBps ?? null,
      videoBitrateBps: engine.videoBitrateBps ?? null,
      audioBitrateBps: engine.audioBitrateBps ?? null,
      videoCodec: engine.videoCodec ?? null,
      audioCodec: engine.audioCodec ?? null,
      audioChannels: engine.audioChannels ?? null,
      audioSampleRateHz: engine.audioSampleRateHz ?? null,
      container: engine.container ?? null,
      bufferedAheadSeconds: bufferedAhead(video),
      droppedFrames: quality.droppedVideoFrames,
      totalFrames: quality.totalVideoFrames,
    };
  }

  /** Of the time since the last sample. */
  private measureFrameRate(video: HTMLVideoElement, quality: VideoPlaybackQuality): number | null {
    const { last } = this;
    // Forgotten before the checks, so that a pause breaks the measure. Otherwise the first rate
    // after it would be averaged over the time in which no frames ran.
    this.last = null;
    const hasPicture = video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA || quality.totalVideoFrames > 0;
    if (video.paused || video.ended || !hasPicture) return null;
    this.last = {
      shownFrames: quality.totalVideoFrames - quality.droppedVideoFrames,
      time: performance.now(),
    };
    if (!last) return null;
    const seconds = (this.last.time - last.time) / 1000;
    const frames = this.last.shownFrames - last.shownFrames;
    // 50 more frames in 2 seconds give 25. The count falls when the element starts on a new
    // stream, and then there is no rate until the next sample.
    return seconds < SHORTEST_MEASURE_SECONDS || frames < 0 ? null : frames / seconds;
  }
}

function bufferedAhead({ buffered, currentTime }: HTMLMediaElement): number | null {
  if (buffered.length === 0) return null;
  for (let range = 0; range < buffered.length; range++) {
    // With a range from 10.2 to 30, position 10 still counts as within and has 20 seconds ahead. A
    // position in a gap gets 0, whereas null means that nothing is buffered at all.
    const end = buffered.end(range);
    if (buffered.start(range) - BUFFER_TOLERANCE_SECONDS <= currentTime && currentTime <= end)
      return end - currentTime;
  }
  return 0;
}
