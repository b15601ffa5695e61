/*
 * Checks that codec names and protection systems are recognised in untidy input, and that
 * everything else is left out.
 */
import { expect, it } from 'vitest';
import { collectStreamCodecs, detectedCodecLabels, drmSystemOfKeySystem } from './stream-facts';

it('takes well-formed codec names only, each from its own field', () => {
  // The last audio field is 260 characters long, over the limit of 256, so it is dropped whole
  // although each name in it is valid. Both spellings of mp4a.40.2 stay, because duplicates are
  // compared with their case.
  const tracks = [
    { videoCodec: ' avc1.64001F , avc1.64001', audioCodec: 'mp4a.40.2' },
    { videoCodec: 'mp4a.40.2,hvc1.1.6.L93.90,AV01.0.08M.08', audioCodec: 'ec-3,MP4A.40.2,<script>' },
    { videoCodec: 42, audioCodec: 'opus,'.repeat(52) },
    null,
    'avc1.64001F',
  ];
  expect(collectStreamCodecs(tracks)).toEqual({
    videoCodecs: ['avc1.64001F', 'hvc1.1.6.L93.90', 'AV01.0.08M.08'],
    audioCodecs: ['mp4a.40.2', 'ec-3', 'MP4A.40.2'],
  });
});

it('keeps the lists of an odd stream short', () => {
  // All 300 names are valid and different, so only the limits shorten the list.
  const tracks = Array.from({ length: 300 }, (_, index) => ({
    videoCodec: `avc1.${index.toString(16).padStart(6, '0')}`,
  }));
  expect(collectStreamCodecs(tracks).videoCodecs).toHaveLength(16);
});

it('names the codecs that browsers have trouble with', () => {
  const codecs = { videoCodecs: ['mp2v', 'HVC1.1.6.L93.90'], audioCodecs: ['ec-3', 'ac-3', 'mp4a.40.2'] };
  // The labels follow the order of the pattern table, not that of the stream.
  expect(detectedCodecLabels(codecs)).toEqual(['HEVC', 'AC-3', 'E-AC-3', 'MPEG-2 Video']);
});

it.each([
  [' URN:UUID:EDEF8BA9-79D6-4ACE-A3C8-27DCD51D21ED ', 'widevine'],
  ['com.microsoft.playready.recommendation', 'playready'],
  ['org.w3.clearkey', 'clearkey'],
  ['com.apple.fps.1_0', 'fairplay'],
  ['urn:mpeg:dash:mp4protection:2011', undefined],
  [7, undefined],
])('knows the protection of %s', (name, system) => {
  expect(drmSystemOfKeySystem(name)).toBe(system);
});
