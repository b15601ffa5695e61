import { expect, it } from 'vitest';
import { channelHeading } from './channel-heading';

it.each([
  ['##### UK #####', 'UK'],
  ['★★★ Sport | 4K ★★★', 'Sport | 4K'],
  ['----------', ''],
  ['Channel 5', null],
  ['*** Cinema', null],
  ['UK: News [HD]', null],
  ['!!!', null],
])('takes %j for the heading %j', (name, heading) => {
  expect(channelHeading(name)).toBe(heading);
});
