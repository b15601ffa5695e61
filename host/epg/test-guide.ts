const HOUR = 3600;

/** A guide for tests whose programmes of an hour each began yesterday, so that one of each channel is on. */
export function testGuide({
  channels = 2,
  programs = 72,
  title = 'Programme',
}: { channels?: number; programs?: number; title?: string } = {}): string {
  const start = Math.floor(Date.now() / 1000 / HOUR - 24) * HOUR;
  const ids = Array.from({ length: channels }, (_, at) => `channel${at + 1}`);
  return [
    '<tv>',
    ...ids.map((id) => `<channel id="${id}"><display-name>The ${id}</display-name></channel>`),
    ...ids.flatMap((id) =>
      Array.from({ length: programs }, (_, at) => {
        const [from, to] = [at, at + 1].map((hour) => timeText(start + hour * HOUR));
        return `<programme start="${from}" stop="${to}" channel="${id}"><title>${title}</title></programme>`;
      }),
    ),
    '</tv>',
  ].join('\n');
}

/** Epoch seconds as a guide writes them. */
export function timeText(seconds: number): string {
  return new Date(seconds * 1000).toISOString().replace(/\D/g, '').slice(0, 14);
}
