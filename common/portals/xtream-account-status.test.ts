import { describe, expect, it } from 'vitest';
import { xtreamAccountStatus } from './xtream-account-status.ts';

describe('xtreamAccountStatus', () => {
  const now = 1_800_000_000_000;

  it.each([
    [{ user_info: { auth: 1, status: 'Active', exp_date: '1900000000' } }, 'active'],
    [{ user_info: { auth: 1, status: 'Active', exp_date: null } }, 'active'],
    [{ user_info: { auth: '1', status: '' } }, 'active'],
    [{ user_info: { auth: 1, status: 'Active', exp_date: '1700000000' } }, 'expired'],
    [{ user_info: { auth: 1, status: 'Expired' } }, 'expired'],
    [{ user_info: { auth: 1, status: 'Active', exp_date: '2024-06-01 00:00:00' } }, 'expired'],
    [{ user_info: { auth: 1, status: 'Trial', exp_date: '0' } }, 'active'],
    [{ user_info: { status: 'Trial' } }, 'inactive'],
    [{ user_info: { auth: '0', status: 'Active' } }, 'inactive'],
    [{ user_info: { auth: 1, status: 'Banned' } }, 'inactive'],
    [{ user_info: {} }, 'unavailable'],
    [{ user_info: [] }, 'unavailable'],
    ['<html>', 'unavailable'],
    [null, 'unavailable'],
  ])('%j is %s', (answer, expected) => expect(xtreamAccountStatus(answer, now)).toBe(expected));
});
