/*
 * Gives films and series their titles in seven languages, calculated from the number of the work.
 * The first numbers take the English title of their poster in any language; after these, a row of
 * the title table is joined with a place, and a number is added once the pairs are used up.
 * Columns are found by position, so the tables depend on the order of the language list.
 */
import { POSTER_TITLES } from './posters.ts';

// Titles of films and series are put together from a place and what happens there, in several languages.

export const TITLE_LANGUAGES = ['en', 'de', 'fr', 'es', 'ru', 'ja', 'ar'] as const;
/**
 * A new language must be added to the two records below before the code compiles, but the text
 * tables are not checked: a missing column would show as `undefined` in titles.
 */
export type TitleLanguage = (typeof TITLE_LANGUAGES)[number];

/** One text for each language, in the order of TITLE_LANGUAGES. */
const texts = (lines: string) =>
  lines
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' | '));

/**
 * Columns are parted by a bar with a space on both sides. Keep the number of rows even, here and
 * for the series: with 17 rows, titles would repeat after 8 rounds of places without getting a
 * number.
 */
const FILMS = texts(`
  The Lamplighter | Der Laternenanzünder | L'Allumeur de réverbères | El farolero | Фонарщик | 点灯夫 | مشعل الفوانيس
  The Last Ferry | Die letzte Fähre | Le Dernier Bac | El último transbordador | Последний паром | 最後の渡し船 | العبّارة الأخيرة
  The Bellfounder | Die Glockengießerin | La Fondeuse de cloches | La campanera | Колокольный мастер | 鐘つくり | صانعة الأجراس
  Seven Umbrellas | Sieben Schirme | Sept parapluies | Siete paraguas | Семь зонтов | 七つの傘 | سبع مظلات
  The Borrowed Map | Die geliehene Karte | La Carte empruntée | El mapa prestado | Чужая карта | 借りた地図 | الخريطة المستعارة
  The Beekeepers | Die Imker | Les Apiculteurs | Los apicultores | Пчеловоды | 養蜂家たち | النحّالون
  The Snow Orchestra | Das Schneeorchester | L'Orchestre des neiges | La orquesta de nieve | Снежный оркестр | 雪の楽団 | أوركسترا الثلج
  The Paper Bridge | Die Papierbrücke | Le Pont de papier | El puente de papel | Бумажный мост | 紙の橋 | جسر الورق
  The Night Baker | Die Nachtbäckerin | La Boulangère de nuit | La panadera nocturna | Ночной пекарь | 夜のパン屋 | خبّازة الليل
  The Tide Register | Das Gezeitenbuch | Le Registre des marées | El libro de mareas | Книга приливов | 潮の帳簿 | دفتر المدّ
  A Winter Without Clocks | Ein Winter ohne Uhren | Un hiver sans horloges | Un invierno sin relojes | Зима без часов | 時計のない冬 | شتاء بلا ساعات
  The Quiet Regatta | Die stille Regatta | La Régate silencieuse | La regata callada | Тихая регата | 静かなレガッタ | السباق الهادئ
  The Second Gardener | Der zweite Gärtner | Le Second Jardinier | El segundo jardinero | Второй садовник | 二人目の庭師 | البستاني الثاني
  The Glass Orchard | Der gläserne Obstgarten | Le Verger de verre | El huerto de cristal | Стеклянный сад | 硝子の果樹園 | بستان الزجاج
  Letters to the Harbourmaster | Briefe an den Hafenmeister | Lettres au capitaine du port | Cartas al capitán del puerto | Письма капитану порта | 港長への手紙 | رسائل إلى قبطان الميناء
  The Owl Census | Die Eulenzählung | Le Recensement des hiboux | El censo de los búhos | Перепись сов | フクロウの数え方 | إحصاء البوم
`);

const SERIES = texts(`
  The Inspectors | Die Ermittler | Les Inspecteurs | Los inspectores | Инспекторы | 調査官たち | المفتشون
  The Night Railway | Die Nachtbahn | Le Chemin de fer de nuit | El ferrocarril nocturno | Ночная железная дорога | 夜行鉄道 | قطار الليل
  The Infirmary | Das Spital | L'Infirmerie | La enfermería | Лазарет | 診療所 | المستوصف
  The Long Summers | Die langen Sommer | Les Longs Étés | Los largos veranos | Долгое лето | 長い夏 | صيف طويل
  The Choir | Der Chor | La Chorale | El coro | Хор | 合唱団 | الجوقة
  The Archive | Das Archiv | Les Archives | El archivo | Архив | 文書館 | الأرشيف
  The Harbour Kitchen | Die Hafenküche | La Cuisine du port | La cocina del puerto | Портовая кухня | 港の台所 | مطبخ الميناء
  The Weather Station | Die Wetterwarte | La Station météo | La estación meteorológica | Метеостанция | 測候所 | محطة الأرصاد
`);

/** Latin, Cyrillic, Japanese, Arabic. */
const PLACES = texts(`
  Brennavik | Бреннавик | ブレンナヴィク | برينافيك
  Caldermoor | Калдермур | カルダームーア | كالدرمور
  Dornwick | Дорнвик | ドーンウィック | دورنويك
  Galvesta | Гальвеста | ガルヴェスタ | غالفيستا
  Harrowmere | Харроумир | ハロウミア | هارومير
  Jorundal | Йорундал | ヨルンダル | يوروندال
  Kellahaven | Келлахейвен | ケラヘイヴン | كيلاهافن
  Lumenport | Люменпорт | ルーメンポート | لومنبورت
  Merrowdeep | Мерроудип | メロウディープ | ميروديب
  Nimbrook | Нимбрук | ニムブルック | نيمبروك
  Pellamore | Пелламор | ペラモア | بيلامور
  Rivenholt | Ривенхольт | リヴェンホルト | ريفنهولت
  Selkirra | Селкирра | セルキラ | سيلكيرا
  Tarnavel | Тарнавель | タルナヴェル | تارنافيل
  Velandra | Веландра | ヴェランドラ | فيلاندرا
  Wintersund | Винтерсунд | ヴィンテルスンド | فينترسوند
`);

/**
 * Picks the column of PLACES in the script of the language; the first four share the Latin one.
 * Russian puts the place in front as a sentence of its own, which spares it a case ending.
 */
const JOINED: Record<TitleLanguage, (what: string, place: string[]) => string> = {
  en: (what, [place]) => `${what} of ${place}`,
  de: (what, [place]) => `${what} von ${place}`,
  fr: (what, [place]) => `${what} de ${place}`,
  es: (what, [place]) => `${what} de ${place}`,
  ru: (what, [, place]) => `${place}. ${what}`,
  ja: (what, [, , place]) => `${place}の${what}`,
  ar: (what, [, , , place]) => `${what} في ${place}`,
};

/**
 * The same text for every title in a language, so it must name nothing that belongs to one work.
 */
const OVERVIEWS: Record<TitleLanguage, string> = {
  en: 'When the fog comes in over the harbour, an old promise returns with it, and nobody in town sleeps that night.',
  de: 'Als der Nebel in den Hafen zieht, kehrt mit ihm ein altes Versprechen zurück, und niemand in der Stadt schläft in dieser Nacht.',
  fr: 'Quand le brouillard gagne le port, une vieille promesse revient avec lui, et personne ne dort cette nuit-là.',
  es: 'Cuando la niebla entra en el puerto, vuelve con ella una vieja promesa, y nadie duerme esa noche.',
  ru: 'Когда на гавань опускается туман, вместе с ним возвращается старое обещание, и в городе никто не спит.',
  ja: '霧が港に入るとき、古い約束も戻ってくる。その夜、町では誰も眠らない。',
  ar: 'حين يدخل الضباب إلى الميناء يعود معه وعد قديم، ولا ينام أحد في المدينة تلك الليلة.',
};

/**
 * Film 22 in English takes row 6 and, in round 1, place 23 % 16 = 7: `The Snow Orchestra of
 * Lumenport`.
 */
function title(list: string[][], number: number, language: TitleLanguage): string {
  const what = list[number % list.length];
  const round = Math.floor(number / list.length);
  // Adding the round moves the place on. With 16 film rows and 16 places, a film row would
  // otherwise meet the same place every time.
  const place = PLACES[(number + round) % PLACES.length];
  // Counts full runs through the places. Film 256 is the first with a number, `The Lamplighter of
  // Brennavik 2`; for series, with 8 rows, it is 128.
  const sequel = Math.floor(round / PLACES.length);
  const text = JOINED[language](what[TITLE_LANGUAGES.indexOf(language)], place);
  return sequel > 0 ? `${text} ${sequel + 1}` : text;
}

/**
 * Numbers from 22 on have no poster, so the lookup gives undefined and the title is put together.
 */
export const filmTitle = (number: number, language: TitleLanguage) =>
  POSTER_TITLES.movie[number] ?? title(FILMS, number, language);
export const seriesTitle = (number: number, language: TitleLanguage) =>
  POSTER_TITLES.tv[number] ?? title(SERIES, number, language);
export const overview = (language: TitleLanguage) => OVERVIEWS[language];
/**
 * Compares only the beginning, in any case, so `de-DE` and `DEU` both give `de`. Null, an empty
 * code and unknown ones such as `pt` fall back to English.
 */
export const titleLanguage = (code: string | null | undefined): TitleLanguage =>
  TITLE_LANGUAGES.find((language) => code?.toLowerCase().startsWith(language)) ?? 'en';
