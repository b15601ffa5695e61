/**
 * Derives a person's name and dates from their number, so that nothing about them is stored.
 */
const FIRST =
  'Alma|Bruno|Celeste|Darius|Edda|Florin|Greta|Hamid|Ilka|Joaquim|Kirsten|Leopold|Mireille|Nikolai|Odile|Pavel'.split(
    '|',
  );
const LAST =
  'Winterbottle|Kaltwasser|Mirabelier|Abendroth-Lee|Quillfeather|Zypressa|Lanternwick|Берёзкин|Tannhold|月島|Porcelaine|Saltwhistle|Ωκεανίδης|Rosmarinho|Fennimore'.split(
    '|',
  );

/**
 * 16 first and 15 last names share no factor, so a pair returns only after 240 numbers, more than
 * there are persons.
 */
export const personName = (number: number) => `${FIRST[number % FIRST.length]} ${LAST[number % LAST.length]}`;

export interface PersonLife {
  readonly born: string;
  readonly died: string | null;
  readonly birthplace: string | null;
}

export const personLife = (number: number): PersonLife => ({
  born: `${1935 + ((number * 11) % 65)}-0${1 + (number % 9)}-1${number % 9}`,
  died: number % 14 === 3 ? '2019-11-02' : null,
  birthplace: number % 5 === 4 ? null : 'Nimbrook',
});
