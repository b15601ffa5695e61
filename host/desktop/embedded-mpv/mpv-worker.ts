import { once } from 'node:events';
import { FrameServer } from './frame-server.ts';
import { Mpv } from './libmpv.ts';
import { OBSERVED_PROPERTIES, RUNNING_PROPERTIES } from './mpv-messages.ts';
import type { FrameSize, MpvProperties, MpvReport, MpvRequest } from './mpv-messages.ts';

// mpv in a process of its own: when it crashes or hangs, only the stream ends. The host commands it with messages, the
// page fetches the frames.

const STATE_MS = 500;
/** Changes that belong together arrive one after the other. */
const CHANGE_MS = 10;
/** The reason for a failure comes after the failure. */
const NOTES_MS = 100;
/** A damaged stream writes thousands of lines a second. */
const MOST_NOTES = 20;

const [options] = (await once(process, 'message')) as [Record<string, string>];
const mpv = new Mpv(options);
for (const name of OBSERVED_PROPERTIES) mpv.observe(name);

const properties: MpvProperties = {};
let size: FrameSize = { width: 0, height: 0 };
let droppedFrames = 0;
/** The page does not show the newest frame. */
let isBehind = false;
let notes: string[] = [];
let change: NodeJS.Timeout | undefined;
let failure: NodeJS.Timeout | undefined;

const frames = new FrameServer(() => {
  // Else a pause would keep an older picture.
  if (isBehind) showFrame();
});

function report(message: MpvReport): void {
  if (process.connected) process.send?.(message);
}

function reportState(): void {
  clearTimeout(change);
  change = undefined;
  report({ type: 'state', properties, droppedFrames });
}

function showFrame(): void {
  const shown = frameSize();
  isBehind = !shown || !frames.hasRoom;
  if (shown && !isBehind) frames.send(shown, (pixels) => mpv.draw(pixels, shown.width, shown.height));
  else mpv.skipFrame();
}

/** As large as the canvas, but not larger than the picture: the page enlarges it at no cost. */
function frameSize(): FrameSize | undefined {
  const video = { width: Number(properties.dwidth), height: Number(properties.dheight) };
  if (!video.width || !video.height || !size.width || !size.height) return undefined;
  const scale = Math.min(1, size.width / video.width, size.height / video.height);
  const scaled = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: scaled(video.width), height: scaled(video.height) };
}

function follow(): void {
  for (const event of mpv.events()) {
    if (event.type === 'property') {
      const name = event.name as keyof MpvProperties;
      properties[name] = event.value;
      if (!RUNNING_PROPERTIES.some((running) => running === name))
        change ??= setTimeout(reportState, CHANGE_MS);
    } else if (event.type === 'shutdown') {
      mpv.destroy();
      process.exit();
    } else if (event.type === 'log') {
      if (notes.push(event.text) >= MOST_NOTES) mpv.log('no');
    } else if (event.type === 'started') {
      mpv.log('no');
      report(event);
      // After a jump nobody wants to wait for the new place.
      change ??= setTimeout(reportState, CHANGE_MS);
    } else failure = setTimeout(() => report({ ...event, notes }), NOTES_MS);
  }
  if (!mpv.hasNewFrame()) return;
  showFrame();
  if (isBehind && size.width) droppedFrames++;
}

process.on('message', (request: MpvRequest) => {
  if ('size' in request) {
    size = request.size;
    showFrame();
    return;
  }
  const { call, words } = request;
  if (words[0] === 'loadfile') {
    notes = [];
    droppedFrames = 0;
    mpv.log('warn');
  }
  mpv.command(...words).then(
    () => {
      report({ type: 'answer', call });
      if (words[0] !== 'stop') return;
      // Nobody wants to hear of that stream any more.
      clearTimeout(failure);
      change ??= setTimeout(reportState, CHANGE_MS);
    },
    (error: Error) => report({ type: 'answer', call, error: error.message }),
  );
});
// The host has gone.
process.on('disconnect', () => process.exit());

report({ type: 'ready', frames: await frames.listen() });
setInterval(reportState, STATE_MS);
for (;;) {
  await mpv.change();
  follow();
}
