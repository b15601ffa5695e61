/**
 * Calls `end` when npm has been ended. It tells only the shell that it started this program with, and the program
 * would go on and keep its port.
 */
export function endWithNpm(end: () => void): void {
  if (!process.env['npm_lifecycle_event']) return;
  const shell = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(timer);
    end();
  }, 200);
  timer.unref();
}
