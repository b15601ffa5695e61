export const escapeMarkup = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

// Many servers send texts as they stand in the provider's web pages.

/** Some encode what is encoded already. */
export function withEntities(text: unknown, isTwice = false): string {
  const and = isTwice ? '&amp;amp;' : '&amp;';
  return `${String(text)} ${and} Friends&#039; Hour`;
}

export const asInWebPage = (text: unknown): string =>
  `<p>${withEntities(text)}</p><br />&lt;b&gt;Caf&eacute;&lt;/b&gt;`;
