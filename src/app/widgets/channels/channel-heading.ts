/** Providers part their lists by channels such as "##### UK #####" that play nothing. Null for a real channel. */
export function channelHeading(name: string): string | null {
  return /^\s*[^\p{L}\p{N}\s]{3,}\s*(.*?)\s*[^\p{L}\p{N}\s]{3,}\s*$/u.exec(name)?.[1] ?? null;
}

/** What can be watched of a list. */
export function withoutHeadings<Channel extends { readonly name?: string }>(
  channels: readonly Channel[],
): readonly Channel[] {
  return channels.filter(({ name }) => channelHeading(name ?? '') === null);
}
