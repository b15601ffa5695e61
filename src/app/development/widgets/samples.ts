import type { EpgProgram } from '~common/guide-records';

/** Names as providers write them. */
export const SAMPLE_NAMES = {
  long: 'The very long name that some provider gave to a channel, with everything in it. '
    .repeat(4)
    .slice(0, 300),
  markup: '<b onclick="alert(1)">Bold</b> &amp; <img src=x onerror=alert(1)>',
  unbroken: 'W'.repeat(300),
  arabic: 'قناة الأخبار العالمية على مدار الساعة مع نشرة مفصلة كل ساعة من العاصمة',
  japanese: '世界の車窓から 総合テレビ',
  hindi: 'राष्ट्रीय समाचार चैनल',
  empty: '',
};

/** Answers with an error in every build. */
export const BROKEN_PICTURE = 'assets/images/not-there.png';

/** A picture that exists, under as many addresses as wanted. */
export const numberedPicture = (index: number): string => `assets/icons/icon-192.png?${index}`;

/** Artwork in colours of its own; any size, also one that no card has room for. */
export function samplePicture(index: number, width = 200, height = 300): string {
  const [from, to] = [(index * 47) % 360, (index * 47 + 60) % 360];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="a" x2=".4" y2="1"><stop stop-color="hsl(${from} 55% 62%)"/><stop offset="1" stop-color="hsl(${to} 50% 24%)"/></linearGradient>
    <rect width="100%" height="100%" fill="url(#a)"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** A channel's logo on a transparent ground. */
export function sampleLogo(text: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="90">
    <rect x="4" y="20" width="152" height="50" rx="12" fill="#6d7cff"/>
    <text x="80" y="54" text-anchor="middle" font-family="sans-serif" font-weight="700" font-size="26" fill="#fff">${text}</text></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

export function sampleProgram(title: string): EpgProgram {
  return {
    channel: 'river',
    title,
    start: '2027-01-01T20:15:00',
    stop: '2027-01-01T21:45:00',
    startTimestamp: null,
    stopTimestamp: null,
    desc: 'A year with the people who live along the river, from its spring in the mountains down to the sea.',
    category: 'Documentary',
    episodeNum: 'S01E03',
    rating: '6+',
  };
}
