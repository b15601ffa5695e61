/** The arguments of a call from a page. JSON has no `undefined`, so an absent one has come as null. */
export function readArguments(json: Uint8Array): unknown[] {
  const args = JSON.parse(new TextDecoder().decode(json)) as unknown[];
  return args.map((value) => value ?? undefined);
}
