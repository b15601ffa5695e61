import type {
  AppStateOperations,
  MetadataCacheOperations,
} from '../../../common/bridge/library-operations.ts';
import type { AppSettings } from '../../../common/settings/app-settings.ts';
import type { Database } from '../database.ts';
import type { HostDatabaseOperations } from '../host-operations.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

export const keptValueOperations = {
  read: {
    dbGetAppState: (database, key) =>
      database.first<{ value: string }>`SELECT value FROM app_state WHERE key = ${key}`?.value ?? null,

    dbGetTmdbMetadata: (database, key) =>
      database.first<{ payload: string; updatedAt: number }>`
        SELECT payload, updated_at AS updatedAt FROM tmdb_cache WHERE key = ${key}` ?? null,

    dbGetTmdbCacheStats: (database) =>
      database.first<{ entries: number; bytes: number }>`
        SELECT count(*) AS entries, coalesce(sum(octet_length(payload)), 0) AS bytes FROM tmdb_cache` ?? {
        entries: 0,
        bytes: 0,
      },
  },

  write: {
    dbSetAppState(database, key, value) {
      database.run`
        INSERT INTO app_state VALUES (${key}, ${value}) ON CONFLICT DO UPDATE SET value = excluded.value`;
      return SUCCESS;
    },

    dbSetTmdbMetadata(database, key, payload) {
      database.run`
        INSERT INTO tmdb_cache VALUES (${key}, ${payload}, ${Date.now()})
        ON CONFLICT DO UPDATE SET payload = excluded.payload, updated_at = excluded.updated_at`;
      return SUCCESS;
    },

    dbClearTmdbMetadata: (database) => ({ deleted: database.run`DELETE FROM tmdb_cache` }),
  },
} satisfies OperationsByThread<AppStateOperations & MetadataCacheOperations>;

export const settingsCopyOperations = {
  read: { readSettings },
  write: {
    changeSettings: (database, changes) =>
      database.transaction(() => {
        const settings = { ...readSettings(database), ...changes };
        writeHostValue(database, 'settings', settings);
        return settings;
      }),
  },
} satisfies OperationsByThread<HostDatabaseOperations>;

export function readSettings(database: Database): Partial<AppSettings> {
  const settings = database.first<{ value: string }>`SELECT value FROM host_values WHERE key = 'settings'`;
  return settings ? (JSON.parse(settings.value) as Partial<AppSettings>) : {};
}

export function writeHostValue(
  database: Database,
  key: 'settings' | 'parentalLockActive' | 'guideSourcesStoredAt' | 'titleFormsVersion',
  value: unknown,
): void {
  database.run`
    INSERT INTO host_values VALUES (${key}, ${JSON.stringify(value)}) ON CONFLICT DO UPDATE SET value = excluded.value`;
}
