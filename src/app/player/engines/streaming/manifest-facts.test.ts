/*
 * Reads a small manifest as it is, and then spoiled in one way at a time, so that each refusal is
 * seen alone.
 */
import { expect, it } from 'vitest';
import { readManifestFacts } from './manifest-facts';

/**
 * The first protection scheme names no DRM system, so only the second may show up in the result.
 */
const manifest = (
  head = '',
  namespace = 'urn:mpeg:dash:schema:mpd:2011',
): string => `<?xml version="1.0"?>${head}
<MPD xmlns="${namespace}"><Period><AdaptationSet codecs="mp4a.40.2">
  <ContentProtection schemeIdUri="urn:mpeg:dash:mp4protection:2011"/>
  <ContentProtection schemeIdUri="urn:uuid:EDEF8BA9-79D6-4ACE-A3C8-27DCD51D21ED"/>
  <Representation codecs="avc1.64001f, ec-3"/>
</AdaptationSet></Period></MPD>`;
const read = (text: string) => readManifestFacts(new TextEncoder().encode(text));

it('finds the codecs and DRM systems of a stream', () => {
  expect(read(manifest())).toEqual({
    audioCodecs: ['mp4a.40.2', 'ec-3'],
    videoCodecs: ['avc1.64001f'],
    drmSystems: ['widevine'],
  });
});

// The last text is one byte over the limit; the spaces at its end are still good XML.
it.each([
  ['another document', manifest('', 'urn:other')],
  ['a document type', manifest('<!DocType MPD>')],
  ['broken text', manifest().slice(0, -3)],
  ['too much text', manifest().padEnd(2 ** 21 + 1)],
])('reads nothing from %s', (_, text) => {
  expect(read(text)).toBeNull();
});
