/** The parts of something long. The next one is asked for while one is on its way. */
export async function* readAhead<Part>(askForNext: () => Promise<Part>): AsyncGenerator<Part, never> {
  const ask = (): Promise<Part> => {
    const part = askForNext();
    // When the part before it fails, nobody waits for this one.
    part.catch(() => undefined);
    return part;
  };
  let next = ask();
  for (;;) {
    const coming = next;
    next = ask();
    yield await coming;
  }
}
