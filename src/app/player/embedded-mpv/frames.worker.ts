/** With a canvas that nobody has drawn on, and the host's address of the pictures. */
export interface FramesRequest {
  canvas: OffscreenCanvas;
  address: string;
}

const HEAD_BYTES = 64;

// Draws the pictures away from the page's thread, so that they run on while the page is busy.
addEventListener('message', ({ data: { canvas, address } }: MessageEvent<FramesRequest>) => {
  const socket = new WebSocket(address.replace('http', 'ws'));
  socket.onopen = () => void draw(canvas, address, () => socket.send(''));
});

async function draw(canvas: OffscreenCanvas, address: string, confirm: () => void): Promise<void> {
  const context = canvas.getContext('2d', { alpha: false });
  const { body } = await fetch(address);
  const reader = body?.getReader({ mode: 'byob' });
  if (!context || !reader) return;
  let head: ArrayBuffer | undefined = new ArrayBuffer(HEAD_BYTES);
  let pixels: ArrayBuffer | undefined;
  while ((head = await fill(reader, head))) {
    const [width, height] = new Uint32Array(head);
    const length = width * height * 4;
    pixels = await fill(reader, pixels?.byteLength === length ? pixels : new ArrayBuffer(length));
    if (!pixels) return;
    // Only together with a picture: a new size makes the canvas black.
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
    context.putImageData(new ImageData(new Uint8ClampedArray(pixels), width), 0, 0);
    confirm();
  }
}

/** The memory changes hands with each read, and comes back with the last one. Nothing when the player has ended. */
async function fill(reader: ReadableStreamBYOBReader, buffer: ArrayBuffer): Promise<ArrayBuffer | undefined> {
  for (let at = 0; at < buffer.byteLength;) {
    const { value, done } = await reader
      .read(new Uint8Array(buffer, at))
      .catch(() => ({ done: true, value: undefined }));
    if (done || !value) return undefined;
    buffer = value.buffer;
    at += value.byteLength;
  }
  return buffer;
}
