import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf, readFlag, readNumber } from '~common/portals/fields';
import { MAG250_VERSION_INFO } from '~common/portals/stalker-box';
import type { StalkerRequest } from '~common/portals/portal-requests';
import { toTrimmedString } from '~common/text/loose-values';
import { type DataService, STALKER_REQUEST } from '~/core/data/data.service';
import type { Logger } from '~/core/logging/logger';
import { stalkerAuthFailureBody } from '~/core/portals/stalker-portal';
import { answerData } from './portal-answer';
import type { StalkerDevice } from './stalker-device';
import { StalkerAuthAbortedError, StalkerPortalError } from './stalker-errors';
import {
  computeStalkerPrehash,
  isDeviceConflict,
  isGreeting,
  profileMessage,
  randomBoxText,
} from './stalker-profile';

interface RequestOptions {
  /** Ends the exchange before its next request. */
  signal?: AbortSignal;
}

export interface StalkerHandshake {
  token: string;
  random: string;
  /** The portal did not know the token that it was offered. */
  notValid: boolean;
}

interface ProfileOptions extends RequestOptions {
  notValidToken?: boolean;
  /** After a login. */
  authSecondStep?: boolean;
}

export interface StalkerAuthOptions extends RequestOptions {
  /** The token of an earlier session, which the portal may take again. */
  storedToken?: string;
  credentials?: Pick<PlaylistMeta, 'username' | 'password'>;
  /** A taken token is enough: the profile is known. */
  skipProfileWhenReused?: boolean;
}

export interface StalkerAuthentication {
  token: string;
  reusedStoredToken: boolean;
  /** These only when the profile was read. */
  accountInfo?: Partial<Record<string, unknown>>;
  profileResponse?: unknown;
  watchdogTimeoutSeconds?: number;
  timeslotSeconds?: number;
  /** What the portal tells a box that it lets in. */
  greeting?: string;
}

const BOX_PARAMS = { type: 'stb' };
const JSON_PARAMS = { JsHttpRequest: '1-xml' };
/** Asks for the account. */
export const MAIN_INFO = { type: 'account_info', action: 'get_main_info', ...JSON_PARAMS };

/** Logs a set-top box in at a portal. Keeps nothing. */
export class StalkerAuthApi {
  constructor(
    private readonly dataService: DataService,
    private readonly logger: Logger,
  ) {}

  async authenticate(
    device: StalkerDevice,
    options: StalkerAuthOptions = {},
  ): Promise<StalkerAuthentication> {
    const { storedToken, skipProfileWhenReused } = options;
    const handshake = await this.performHandshake(device, storedToken, options);
    const { token, notValid } = handshake;
    if (skipProfileWhenReused && storedToken && !notValid && token === storedToken) {
      return { token, reusedStoredToken: true };
    }
    const profileResponse = await this.readAcceptedProfile(device, handshake, options);
    const profile = answerData(profileResponse);
    return {
      token,
      reusedStoredToken: false,
      accountInfo: profile['account_info'] ? membersOf(profile['account_info']) : undefined,
      profileResponse,
      greeting: profileMessage(profile),
      watchdogTimeoutSeconds: readNumber(profile['watchdog_timeout']),
      timeslotSeconds: readNumber(profile['timeslot']),
    };
  }

  async performHandshake(
    device: StalkerDevice,
    storedToken?: string,
    options?: RequestOptions,
  ): Promise<StalkerHandshake> {
    const params = {
      ...BOX_PARAMS,
      action: 'handshake',
      token: storedToken ?? '',
      prehash: await computeStalkerPrehash(device.macAddress),
      ...JSON_PARAMS,
    };
    const answer = answerData(await this.send('Handshake', device, { params }, options));
    const token = toTrimmedString(answer['token']);
    if (!token) {
      this.logger.error('No token in response');
      throw new Error('Handshake failed: No token received');
    }
    return {
      token,
      random: toTrimmedString(answer['random']) || randomBoxText(),
      notValid: readFlag(answer['not_valid']),
    };
  }

  async getProfile(
    device: StalkerDevice,
    token: string,
    random: string,
    options: ProfileOptions = {},
  ): Promise<unknown> {
    const params = await stalkerProfileParams(device, random, options);
    return this.send('Get profile', device, { params, token }, options);
  }

  async getMainInfo(device: StalkerDevice, token: string): Promise<unknown> {
    return this.send('Get main info', device, { params: MAIN_INFO, token });
  }

  /** Whether the portal takes the login. */
  async doAuth(
    device: StalkerDevice,
    token: string,
    { username = '', password = '' }: NonNullable<StalkerAuthOptions['credentials']>,
    options?: RequestOptions,
  ): Promise<boolean> {
    const { deviceId1, deviceId2 } = device.identity;
    const params = {
      ...BOX_PARAMS,
      action: 'do_auth',
      login: username,
      password,
      ...(deviceId1 && { device_id: deviceId1 }),
      ...(deviceId2 && { device_id2: deviceId2 }),
      ...JSON_PARAMS,
    };
    const answer = await this.send('do_auth', device, { params, token }, options);
    return readFlag(membersOf(answer)['js']);
  }

  /** Reads the profile, logs in when it asks for that, and rejects when the portal refuses the box. */
  private async readAcceptedProfile(
    device: StalkerDevice,
    { token, random, notValid: notValidToken }: StalkerHandshake,
    options: StalkerAuthOptions,
  ): Promise<unknown> {
    const request = { signal: options.signal, notValidToken };
    let answer = await this.getProfile(device, token, random, request);
    if (wantsLogin(answer)) {
      const username = options.credentials?.username?.trim();
      const password = options.credentials?.password;
      if (!username || !password) throw refusal('login-required', answer);
      if (!(await this.doAuth(device, token, { username, password }, request))) {
        throw refusal('login-rejected', answer);
      }
      answer = await this.getProfile(device, token, random, { ...request, authSecondStep: true });
      if (wantsLogin(answer)) throw refusal('login-rejected', answer);
    }

    const message = profileMessage(answerData(answer));
    if (statusOf(answer) === 1 || (message && !isGreeting(answerData(answer), message))) {
      this.logger.error('Profile error:', message ?? 'status 1');
      throw refusal(message && isDeviceConflict(message) ? 'device-conflict' : 'blocked', answer);
    }
    return answer;
  }

  private async send(
    step: string,
    { portalUrl: url, macAddress, identity: { serialNumber } }: StalkerDevice,
    request: Pick<StalkerRequest, 'params' | 'token'>,
    { signal }: RequestOptions = {},
  ): Promise<unknown> {
    if (signal?.aborted) throw new StalkerAuthAbortedError();
    try {
      const answer = await this.dataService.sendIpcEvent(STALKER_REQUEST, {
        url,
        macAddress,
        ...request,
        ...(serialNumber && { serialNumber }),
      });
      const refusalText = stalkerAuthFailureBody(answer);
      if (refusalText) throw new StalkerPortalError('auth-failed', refusalText);
      return answer;
    } catch (error) {
      this.logger.error(`${step} error:`, error);
      throw error;
    }
  }
}

function statusOf(profile: unknown): number | undefined {
  return readNumber(answerData(profile)['status']);
}

function wantsLogin(profile: unknown): boolean {
  return statusOf(profile) === 2;
}

function refusal(kind: StalkerPortalError['kind'], profile: unknown): StalkerPortalError {
  return new StalkerPortalError(kind, profileMessage(answerData(profile)));
}

/** What a box tells of itself when it asks for its profile. */
export async function stalkerProfileParams(
  { macAddress, identity }: StalkerDevice,
  random: string,
  { notValidToken, authSecondStep }: Pick<ProfileOptions, 'authSecondStep' | 'notValidToken'> = {},
): Promise<Record<string, string>> {
  const { serialNumber, deviceId1, deviceId2, signature1, signature2 } = identity;
  const metrics = { mac: macAddress, model: 'MAG250', type: 'STB', random, sn: serialNumber };
  return {
    ...BOX_PARAMS,
    action: 'get_profile',
    ...MAG250_VERSION_INFO,
    not_valid_token: notValidToken ? '1' : '0',
    auth_second_step: authSecondStep ? '1' : '0',
    metrics: JSON.stringify(metrics),
    ...(serialNumber && { sn: serialNumber }),
    ...(deviceId1 && { device_id: deviceId1 }),
    ...(deviceId2 && { device_id2: deviceId2 }),
    ...(signature1 && { signature: signature1 }),
    ...(signature2 && { signature2 }),
    prehash: await computeStalkerPrehash(macAddress),
    ...JSON_PARAMS,
  };
}
