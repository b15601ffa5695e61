import { formatMoment } from '../locale/formats';

/** "1970-05-02" as "2 May 1970", wherever the user is. What is no such day stays as it is. */
export function dayText(day: string): string {
  return formatMoment(new Date(`${day}T00:00`), 'longDate') || day;
}
