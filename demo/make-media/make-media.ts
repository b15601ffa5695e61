// Makes the streams in demo/media anew with ffmpeg: npm run demo:media
//
//   live/SCENE/       one loop of a plain channel: picture and sound in MPEG-TS
//   live/CODEC/       the same, small, with a picture or sound that most browsers can't play
//   tracks/NAME/      the same loop as single tracks in MP4 fragments, for HLS and DASH
//   protected/NAME/   two of these tracks, encrypted
//   film.mp4, film-ac3.mkv, film.avi, radio.mp3, radio.aac
//
// A loop is encoded twice in a row and its second round is kept: there the sound has no silent start.
import { execFileSync, spawnSync } from 'node:child_process';
import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBox, shiftFragment, timescaleOf } from '../streams/fragments.ts';
import { subtitleSegment } from '../streams/playlists.ts';
import { shiftTransportStream } from '../streams/transport-stream.ts';
import { HEIGHT, LOOP_SECONDS, SAMPLE_RATE, WIDTH, paintFrame, playTune } from './paint.ts';
import type { Scene, Tune } from './paint.ts';
import { protectTrack } from './protect.ts';

/**
 * Lists may nest to any depth, so that groups of options can be named and combined; ffmpeg()
 * flattens them in the end.
 */
type Arguments = (string | number | Arguments)[];

const SEGMENT_SECONDS = 4;
/**
 * 16 / 4 = 4 files in a round. It must come out whole, as it is also the number of the first file
 * of the second round.
 */
const SEGMENTS = LOOP_SECONDS / SEGMENT_SECONDS;
const FRAMES_PER_SECOND = 25;
const SMOOTH_RATE = 2 * FRAMES_PER_SECOND;
const FILM_SECONDS = 120;
const FILM_FRAMES_PER_SECOND = 10;

const scenes: Record<string, Scene & { label: string }> = {
  indigo: { main: [109, 124, 255], second: [255, 107, 94], label: 'Live' },
  lagoon: { main: [44, 170, 160], second: [109, 124, 255], label: 'Live' },
  ember: { main: [235, 96, 84], second: [245, 166, 35], label: 'Live' },
  archive: { main: [120, 126, 140], second: [245, 166, 35], label: 'From the archive' },
};
const filmScene: Scene = { main: [109, 124, 255], second: [44, 170, 160] };
const tunes: Record<string, Tune> = {
  english: { base: 392, notes: [0, 4, 7, 12, 9, 7, 4, null] },
  german: { base: 220, notes: [0, null, 3, null, 7, null, 10, 3] },
};

// A missing program doesn't make spawnSync throw, it only sets `error`. Asked before the temporary
// folder is made, so nothing is left behind on exit.
if (spawnSync('ffmpeg', ['-version']).error) {
  console.error('ffmpeg is missing on this machine. Install it first.');
  process.exit(1);
}

const media = join(import.meta.dirname, '../media');
const temporary = mkdtempSync(join(tmpdir(), 'tivox-media-'));
const font = join(
  import.meta.dirname,
  '../../node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2',
);

/**
 * Runs in the temporary folder: bare names like `channel.m3u8` land there, and whatever is to stay
 * needs a full path. There is no shell in between, so arguments need no quoting for one. A failing
 * run throws and ends the whole script, after the cleaning up below.
 */
function ffmpeg(...args: Arguments): void {
  const all = ['-y', '-loglevel', 'error', '-nostdin', args].flat(Infinity as 10).map(String);
  execFileSync('ffmpeg', all, { cwd: temporary, stdio: 'inherit' });
}

/**
 * Clears the folder first, so that no segment of an earlier run stays among the new ones.
 */
function emptyFolder(...path: string[]): string {
  const place = join(media, ...path);
  rmSync(place, { recursive: true, force: true });
  mkdirSync(place, { recursive: true });
  return place;
}

/** Paints one round of the dial's hand; the result is what ffmpeg needs to read it. */
function paint(scene: Scene, seconds: number, rate: number, name = 'picture.rgb'): Arguments {
  const file = join(temporary, name);
  // Frames are appended below and most scenes share one file name, so the former picture has to go
  // first. The arguments returned by an earlier call with the same name then read the new picture:
  // use them before painting again.
  rmSync(file, { force: true });
  const frame = Buffer.alloc(WIDTH * HEIGHT * 3);
  // The share never reaches 1: of 400 frames the last stands at 399/400, and the next one would be
  // the first again. One buffer serves all frames, since each is written out before the next is
  // painted.
  for (let n = 0; n < seconds * rate; n++)
    appendFileSync(file, paintFrame(scene, n / (seconds * rate), frame));
  return ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${WIDTH}x${HEIGHT}`, '-r', rate, '-i', file];
}

const sound = (tune: string) => [
  '-f',
  's16le',
  '-ar',
  SAMPLE_RATE,
  '-ac',
  1,
  '-i',
  join(temporary, `${tune}.pcm`),
];

const write = (text: string, size: number, top: number) =>
  `drawtext=fontfile=${font}:text='${text}':fontsize=${size}:fontcolor=white:x=(w-tw)/2:y=${top}`;
/**
 * Counts frames and starts anew with each round, so both rounds show the same digits: at 25 frames
 * a second, frame 410 is 410 mod 400 = 10, which gives 00.
 */
const loopClock = (rate: number) => `%{eif\\:trunc(mod(n\\,${LOOP_SECONDS * rate})/${rate})\\:d\\:2}`;
/**
 * Minutes and seconds of the running time: 75 seconds show as 1:15.
 */
const filmClock = `%{eif\\:trunc(t/60)\\:d\\:1}\\:%{eif\\:mod(trunc(t)\\,60)\\:d\\:2}`;
const labelled = (label: string, rate = FRAMES_PER_SECOND) =>
  [write(loopClock(rate), 84, 142), write(label, 15, 316)].join(',');

/**
 * A key frame comes exactly every `framesPerGroup` frames, as cuts in the scene add none. The
 * segmenter can cut only at key frames, so the length of the segments depends on this. Without
 * B-frames, pictures are stored in the order in which they are shown.
 */
const h264 = (quality: number, framesPerGroup: number) => [
  ['-c:v', 'libx264', '-preset', 'veryslow', '-pix_fmt', 'yuv420p', '-crf', quality, '-aq-mode', 3, '-bf', 0],
  ['-g', framesPerGroup, '-keyint_min', framesPerGroup, '-sc_threshold', 0],
];
/**
 * 4 × 25 = 100 frames. At 50 frames a second that is a key frame every 2 seconds, and every second
 * one still falls on a cut.
 */
const loopPicture = (quality: number) => h264(quality, SEGMENT_SECONDS * FRAMES_PER_SECOND);
const loopSound = ['-c:a', 'aac', '-b:a', '48k'];
/**
 * One repetition, so two rounds in all. It is an option of an input and has to stand right before
 * the input it is meant for.
 */
const again = ['-stream_loop', 1];
const twoRounds = ['-t', 2 * LOOP_SECONDS];
const segments = ['-f', 'hls', '-hls_time', SEGMENT_SECONDS, '-hls_list_size', 0];

/**
 * Encodes 32 seconds into eight files and keeps the last four, renumbered from 0 and moved back by
 * one round. So `channel-5.ts`, seconds 20 to 24, becomes `1.mpegts`, seconds 4 to 8. `format`
 * comes after both inputs because it describes the output.
 */
function makeChannel(name: string, picture: Arguments, ...format: Arguments): void {
  ffmpeg(again, picture, again, sound('english'), twoRounds, format, [
    [segments, '-hls_segment_filename', 'channel-%d.ts', 'channel.m3u8'],
  ]);
  const place = emptyFolder('live', name);
  for (let n = 0; n < SEGMENTS; n++) {
    const segment = readFileSync(join(temporary, `channel-${n + SEGMENTS}.ts`));
    writeFileSync(join(place, `${n}.mpegts`), shiftTransportStream(segment, -LOOP_SECONDS));
  }
}

/**
 * The text is drawn at full size and shrinks with the picture, so its places needn't be worked out
 * again.
 */
const small = (label: string) => ['-vf', `${labelled(label)},scale=320:180`];
const smallPicture = loopPicture(32);
const group = ['-g', SEGMENT_SECONDS * FRAMES_PER_SECOND, '-bf', 0];
/**
 * Closed groups, without extra key frames at scene cuts: each segment can then be decoded without
 * the one before it.
 */
const hevc = [
  ['-c:v', 'libx265', '-preset', 'slow', '-pix_fmt', 'yuv420p', '-crf', 32, group],
  ['-x265-params', 'log-level=error:scenecut=0:open-gop=0'],
];

/** By the names that the provider gives these channels. */
const foreignFormats: Record<string, Arguments> = {
  ac3: [small('AC-3'), smallPicture, '-c:a', 'ac3', '-b:a', '48k'],
  eac3: [small('E-AC-3'), smallPicture, '-c:a', 'eac3', '-b:a', '48k'],
  mp2: [small('MP2'), smallPicture, '-c:a', 'mp2', '-b:a', '48k'],
  hevc: [small('HEVC'), hevc, loopSound],
  hevcac3: [small('HEVC and AC-3'), hevc, '-c:a', 'ac3', '-b:a', '48k'],
  mpeg2: [small('MPEG-2'), '-c:v', 'mpeg2video', '-b:v', '120k', group, '-c:a', 'mp2', '-b:a', '48k'],
};

/** Those that show two moments in the time of one picture, or twice as many pictures. */
const smoothFormats: Record<string, Arguments> = {
  interlaced: [
    // Its whole size: smaller, the lines of two moments would be mixed.
    ['-vf', `interlace=scan=tff,${labelled('Interlaced')}`, '-flags', '+ilme+ildct'],
    [loopPicture(32), '-x264-params', 'tff=1', '-c:a', 'ac3', '-b:a', '48k'],
  ],
  smooth: ['-vf', `${labelled('720p50', SMOOTH_RATE)},scale=1280:720`, loopPicture(32), loopSound],
};

/** The index box gives the start time a second time, which nobody needs and the provider would have to keep right. */
function withoutIndex(segment: Buffer): Buffer {
  const index = findBox(segment, 'sidx');
  if (!index) return segment;
  // A Buffer may be a window into a larger piece of memory, so the place of the box counts from
  // the segment's own start.
  const start = index.byteOffset - segment.byteOffset;
  return Buffer.concat([segment.subarray(0, start), segment.subarray(start + index.length)]);
}

/**
 * `source` must begin with its input, because the repetition is put directly before it; filters
 * and codecs follow.
 */
function makeTrack(name: string, ...source: Arguments): void {
  ffmpeg(again, source, twoRounds, segments, [
    ['-hls_segment_type', 'fmp4', '-hls_fmp4_init_filename', 'init.mp4'],
    ['-hls_segment_filename', 'track-%d.m4s', 'track.m3u8'],
  ]);
  const place = emptyFolder('tracks', name);
  const initialisation = readFileSync(join(temporary, 'init.mp4'));
  writeFileSync(join(place, 'init.mp4'), initialisation);
  // Fragments count time in ticks of their track, not in seconds. With 48,000 ticks a second, one
  // round back is -768,000.
  const back = -LOOP_SECONDS * timescaleOf(initialisation);
  for (let n = 0; n < SEGMENTS; n++) {
    const segment = withoutIndex(readFileSync(join(temporary, `track-${n + SEGMENTS}.m4s`)));
    writeFileSync(join(place, `${n}.m4s`), shiftFragment(segment, back, n + 1));
  }
}

/**
 * Each of the three films is made from the one before: the MP4 lends its picture to the MKV, and
 * the MKV is cut down to the AVI.
 */
function makeFilm(): void {
  const picture = paint(filmScene, FILM_SECONDS, FILM_FRAMES_PER_SECOND);
  const titles = [write(filmClock, 60, 150), write('A film of two minutes', 15, 316)].join(',');
  const film = join(media, 'film.mp4');
  // The tune lasts only 16 seconds and is repeated without end, until `-t` stops the film.
  // `faststart` puts the index at the front, so that playing can begin before the whole file has
  // arrived.
  ffmpeg(picture, '-stream_loop', -1, sound('german'), '-t', FILM_SECONDS, '-vf', titles, [
    [h264(27, 5 * FILM_FRAMES_PER_SECOND), '-c:a', 'aac', '-b:a', '32k', '-movflags', '+faststart', film],
  ]);
  // Sound and subtitles that browsers can't play, as many films have them.
  const languages = [
    ['ger', 'Deutsch', 'german', 'de'],
    ['eng', 'English', 'english', 'en'],
  ];
  for (const [, , , code] of languages) {
    // Takes what stands between the first two blank lines, which leaves out the head of each
    // piece; the five pieces then share a single head.
    const texts = Array.from({ length: 5 }, (_, number) => subtitleSegment(code, number).split('\n\n')[1]);
    writeFileSync(join(temporary, `${code}.vtt`), ['WEBVTT', ...texts].join('\n\n'));
  }
  // Input 0 is the film, 1 and 2 are the tunes, 3 and 4 the subtitles, both in the order of
  // `languages`. The same index therefore names the language of a sound and of its subtitles. No
  // subtitle is marked as default.
  ffmpeg(
    '-i',
    film,
    languages.map(([, , tune]) => ['-stream_loop', -1, sound(tune)]),
    [
      languages.map(([, , , code]) => ['-i', `${code}.vtt`]),
      ['-map', '0:v', '-map', 1, '-map', 2, '-map', 3, '-map', 4, '-t', 20],
      languages.map(([code, name], index) =>
        ['a', 's'].map((type) => [
          [
            `-metadata:s:${type}:${index}`,
            `language=${code}`,
            `-metadata:s:${type}:${index}`,
            `title=${name}`,
          ],
        ]),
      ),
      ['-disposition:s', 0, '-c:v', 'copy', '-c:a', 'ac3', '-b:a', '64k', '-c:s', 'srt'],
      join(media, 'film-ac3.mkv'),
    ],
  );
  // Only the picture and the first sound, German, go over, uncompressed anew. The filter changes
  // the H.264 units from length prefixes to start codes, the form used in AVI.
  const toAvi = ['-map', '0:v', '-map', '0:a:0', '-t', 10, '-c', 'copy', '-bsf:v', 'h264_mp4toannexb'];
  ffmpeg('-i', join(media, 'film-ac3.mkv'), toAvi, join(media, 'film.avi'));
}

// The order counts: the tunes must lie on disk before anything reads them, and tracks must exist
// before they are encrypted. The temporary folder goes away even when a step fails.
try {
  for (const [name, tune] of Object.entries(tunes)) {
    writeFileSync(join(temporary, `${name}.pcm`), Buffer.from(playTune(tune).buffer));
  }
  for (const [name, scene] of Object.entries(scenes)) {
    const picture = paint(scene, LOOP_SECONDS, FRAMES_PER_SECOND);
    makeChannel(name, picture, '-vf', labelled(scene.label), loopPicture(25), loopSound);
    // Done inside the loop, while `picture.rgb` still holds this scene. The smooth picture gets a
    // file of its own, because the two tracks after it read `picture.rgb` once more.
    if (name === 'indigo') {
      for (const [codec, format] of Object.entries(foreignFormats)) makeChannel(codec, picture, format);
      const smooth = paint(scene, LOOP_SECONDS, SMOOTH_RATE, 'smooth.rgb');
      for (const [codec, format] of Object.entries(smoothFormats)) makeChannel(codec, smooth, format);
      makeTrack('360p', picture, '-vf', labelled('360p'), loopPicture(25));
      makeTrack('180p', picture, '-vf', `${labelled('180p')},scale=320:180`, loopPicture(28));
    }
  }
  for (const name of Object.keys(tunes)) makeTrack(name, sound(name), loopSound);
  for (const name of ['360p', 'english']) {
    protectTrack(join(media, 'tracks', name), emptyFolder('protected', name));
  }
  makeFilm();
  // Leaves nothing but sound frames in the file. Without the reservoir, no frame borrows bits from
  // earlier ones, so each can be decoded by itself.
  const bare = ['-write_xing', 0, '-id3v2_version', 0];
  ffmpeg(
    sound('english'),
    '-c:a',
    'libmp3lame',
    '-b:a',
    '64k',
    '-reservoir',
    0,
    bare,
    join(media, 'radio.mp3'),
  );
  ffmpeg(sound('german'), loopSound, '-f', 'adts', join(media, 'radio.aac'));
} finally {
  rmSync(temporary, { recursive: true });
}

/**
 * Counts everything in the media folder, and is reached only if all steps went well.
 */
const files = readdirSync(media, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
const bytes = files.reduce((sum, file) => sum + readFileSync(join(file.parentPath, file.name)).length, 0);
console.log(`${files.length} files, ${(bytes / 1e6).toFixed(1)} MB`);
