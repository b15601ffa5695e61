// Providers put a country or group code before the name: "UK - BBC One", "US-EAST: CNN", "4K| Sport".
const SHORT_CODE = /^(?=.*[A-Z])[A-Z\d+]{2,3}$/;
const JOINED_CODE = /^(?=[\d+]*[A-Z])[A-Z\d+]{2,5}(?:-(?=[\d+]*[A-Z])[A-Z\d+]{2,6}){1,2}$/;

const isCode = (text: string): boolean => SHORT_CODE.test(text);
const isDashCode = (text: string): boolean => SHORT_CODE.test(text) || JOINED_CODE.test(text);

/** Of two at the same place the earlier one here counts. A bar separates whatever stands before it. */
const SEPARATORS: readonly [string, (before: string) => boolean][] = [
  ['|', () => true],
  [' - ', isDashCode],
  ['- ', isDashCode],
  [' -', isDashCode],
  [': ', isCode],
];

/** The name as it is shown, without its code when the user wants that. */
export function channelDisplayName(name: string | null | undefined, stripPrefix: boolean): string {
  return stripPrefix ? stripChannelNamePrefix(name ?? '') : (name ?? '');
}

function stripChannelNamePrefix(channelName: string): string {
  const name = channelName.trim();
  let start = Infinity;
  let end = 0;
  for (const [separator, isPrefix] of SEPARATORS) {
    const index = name.indexOf(separator);
    if (index >= 0 && index < start && isPrefix(name.slice(0, index).trim())) {
      start = index;
      end = index + separator.length;
    }
  }
  const rest = name.slice(end).trim();
  if (start === Infinity || rest === '') return name;
  return start === 0 ? stripChannelNamePrefix(rest) : rest;
}
