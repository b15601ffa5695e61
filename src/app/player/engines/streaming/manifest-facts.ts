/*
 * Draws codecs and DRM systems from the bytes of a DASH manifest. Size and document type are
 * checked before the XML parser sees the text, root and namespace after it; a text that fails
 * gives null and no error.
 */
import {
  collectStreamCodecs,
  drmSystemOfKeySystem,
  type DrmSystem,
  type StreamCodecs,
} from '../../diagnostics/stream-facts';

export interface ManifestFacts extends StreamCodecs {
  drmSystems: readonly DrmSystem[];
}

const MPD = 'urn:mpeg:dash:schema:mpd:2011';
const MOST_BYTES = 2 ** 21;
const MOST_ELEMENTS = 256;

/** Codecs and DRM systems that a DASH manifest names; null when it is none, or unreasonably large. */
export function readManifestFacts(data: AllowSharedBufferSource): ManifestFacts | null {
  if (data.byteLength > MOST_BYTES) return null;
  const text = new TextDecoder().decode(data);
  // Such a declaration can blow up a small text.
  if (/<!doctype/i.test(text)) return null;
  const manifest = new DOMParser().parseFromString(text, 'application/xml');
  const root = manifest.documentElement;
  // The parser does not throw on broken text but puts a `parsererror` element into the document,
  // whose root may still be the right one.
  if (root.localName !== 'MPD' || root.namespaceURI !== MPD || manifest.querySelector('parsererror'))
    return null;
  const valuesOf = (element: string, attribute: string): (string | null)[] =>
    [...manifest.getElementsByTagNameNS(MPD, element)]
      .slice(0, MOST_ELEMENTS)
      .map((found) => found.getAttribute(attribute));
  const codecs = [...valuesOf('AdaptationSet', 'codecs'), ...valuesOf('Representation', 'codecs')];
  const systems = valuesOf('ContentProtection', 'schemeIdUri').map(drmSystemOfKeySystem);
  // The attribute does not tell sound from picture, so each codec string is offered as both and
  // sorted there.
  return {
    ...collectStreamCodecs(codecs.map((codec) => ({ audioCodec: codec, videoCodec: codec }))),
    drmSystems: [...new Set(systems)].filter((system) => system !== undefined),
  };
}
