/*
 * Follows guide lists from a stored record into the form and back, and checks which texts a guide
 * field takes.
 */
import { expect, it } from 'vitest';
import { createGuideControl } from '../forms/source-fields';
import { buildGuideSourcesForm, readGuideSources } from './guide-sources-form';

it('keeps what is ticked and typed, and tells what was switched off', () => {
  const form = buildGuideSourcesForm({
    _id: 'a',
    detectedEpgUrls: ['http://a.example/guide.xml', 'http://b.example/guide.xml'],
    epgUrls: ['http://a.example/guide.xml', '/home/me/guide.xml'],
    manualEpgUrls: ['/home/me/guide.xml'],
  });
  // The first detected guide is among epgUrls and the second is not, so only the first starts
  // ticked.
  expect(form.getRawValue().detected.map(({ isUsed }) => isUsed)).toEqual([true, false]);
  form.controls.detected.at(0).patchValue({ isUsed: false });
  // The blanks around this address and the empty field added after it must both be gone from the
  // lists that are read.
  form.controls.manual.push(createGuideControl(' http://c.example/guide.xml '));
  form.controls.manual.push(createGuideControl());
  expect(readGuideSources(form)).toEqual({
    epgUrls: ['/home/me/guide.xml', 'http://c.example/guide.xml'],
    detectedEpgUrls: ['http://a.example/guide.xml', 'http://b.example/guide.xml'],
    manualEpgUrls: ['/home/me/guide.xml', 'http://c.example/guide.xml'],
    disabledEpgUrls: ['http://a.example/guide.xml', 'http://b.example/guide.xml'],
  });
});

// A bare file name is refused, while a full Windows path passes.
it.each([
  ['guide.xml', false],
  ['C:\\guides\\guide.xml', true],
])('takes %s as a guide: %s', (reference, isValid) => {
  expect(createGuideControl(reference).valid).toBe(isValid);
});
