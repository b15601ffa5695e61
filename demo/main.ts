/*
 * Turns the command line into settings for the demo provider, starts it, and prints a welcome made
 * from its address. An option left out reaches the provider as undefined. A failure anywhere on
 * this path ends in the catch at the bottom.
 */
import { parseArgs } from 'node:util';
import { endWithNpm } from '../host/end-with-npm.ts';
import { startDemoProvider } from './provider.ts';
import { welcomeText } from './welcome.ts';

const USAGE = `npm run demo -- [options]

  --port 8485      --host 127.0.0.1
  --channels 300   --films 240   --series 60   --guide-days 3
  --no-cors        pages of other origins may read nothing
`;

const numbers = ['port', 'channels', 'films', 'series', 'guide-days'] as const;

async function run(): Promise<void> {
  const { values } = parseArgs({
    allowNegative: true,
    options: {
      host: { type: 'string' },
      port: { type: 'string' },
      channels: { type: 'string' },
      films: { type: 'string' },
      series: { type: 'string' },
      'guide-days': { type: 'string' },
      cors: { type: 'boolean', default: true },
      help: { type: 'boolean' },
    },
  });
  if (values.help) {
    console.log(USAGE);
    return;
  }
  for (const name of numbers) {
    // Tested as text, before Number could turn `abc` into NaN; signs and fractions such as `-5` or
    // `2.5` are refused too.
    if (values[name] !== undefined && !/^\d+$/.test(values[name]))
      throw new Error(`--${name} wants a number`);
  }
  const number = (text: string | undefined) => (text === undefined ? undefined : Number(text));
  const provider = await startDemoProvider({
    host: values.host,
    port: number(values.port),
    channels: number(values.channels),
    films: number(values.films),
    series: number(values.series),
    guideDays: number(values['guide-days']),
    cors: values.cors,
  });
  console.log(welcomeText(provider.address));
  endWithNpm(() => process.exit());
}

// An option that parseArgs doesn't know also lands here, since run is async and its throw becomes
// a rejection.
run().catch((error: Error) => {
  console.error(`${error.message}\n\n${USAGE}`);
  process.exitCode = 1;
});
