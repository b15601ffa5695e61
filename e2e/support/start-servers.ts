import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';

export const root = join(import.meta.dirname, '../..');

/** The pages under test. Several people at work each have a build of their own. */
export const pagesFolder = process.env['TIVOX_TEST_PAGES'] ?? 'dist/pages-test';

/** Starts a program of ours and waits until it prints what `ready` finds: as a rule the address where it answers. */
export function startProgram(
  args: string[],
  env: NodeJS.ProcessEnv = {},
  ready = /http:\/\/[\d.]+:\d+/,
): Promise<{ address: string; process: ChildProcess }> {
  const child = spawn(process.execPath, args, {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  return new Promise((resolve, reject) => {
    let output = '';
    child.stdout.on('data', (chunk: Buffer) => {
      output += chunk.toString();
      const address = ready.exec(output)?.[0];
      if (address) resolve({ address, process: child });
    });
    child.once('exit', (code) => reject(new Error(`${args.join(' ')} ended with ${code}:\n${output}`)));
  });
}

/** The web host with the test build, and the demo provider; every browser test shares them. */
export default async function startServers(): Promise<() => void> {
  // Builds them where they are older than their sources.
  if (!process.env['TIVOX_TEST_PAGES']) {
    execFileSync(process.execPath, ['host/setup/prepare.mjs', 'test'], { cwd: root, stdio: 'inherit' });
  }
  const [host, demo] = await Promise.all([
    // To the host all browsers are one client.
    startProgram(['host/main.ts', '--pages', pagesFolder], {
      TIVOX_PORT: '0',
      TIVOX_CLIENT_REQUESTS: '1000',
    }),
    startProgram(['demo/main.ts', '--port', '0']),
  ]);
  process.env['TIVOX_URL'] = host.address;
  process.env['DEMO_URL'] = demo.address;
  return () => {
    host.process.kill();
    demo.process.kill();
  };
}
