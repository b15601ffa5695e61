/**
 * The tables of both files. Each entry brings a file to the next version; one that has been released never
 * changes again.
 */

export const LIBRARY_SCHEMA = [
  `
  CREATE TABLE playlists (
    number INTEGER PRIMARY KEY AUTOINCREMENT, -- grows in the order of adding
    id     TEXT NOT NULL UNIQUE,
    record TEXT NOT NULL,                     -- PlaylistMeta, JSON
    header TEXT,                              -- of an M3U list, JSON
    name   TEXT AS (coalesce(nullif(record ->> 'title', ''), record ->> 'filename', ''))
  );

  CREATE TABLE m3u_channels (
    id          INTEGER PRIMARY KEY,          -- grows in the order of the list
    playlist    INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    channel_id  TEXT NOT NULL,
    url         TEXT NOT NULL,
    group_title TEXT NOT NULL,
    search_text TEXT NOT NULL,                -- normalizeSearchText of the name
    channel     TEXT NOT NULL                 -- PackedChannel, JSON
  );
  CREATE INDEX m3u_channels_in_order ON m3u_channels (playlist);
  CREATE INDEX m3u_channels_by_name ON m3u_channels (playlist, url, channel_id);
  CREATE INDEX m3u_channels_search ON m3u_channels (search_text, playlist, group_title);

  -- Types are live, movie and series, for categories too.
  CREATE TABLE categories (
    id        INTEGER PRIMARY KEY AUTOINCREMENT,
    playlist  INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type      TEXT NOT NULL,
    xtream_id INTEGER NOT NULL,
    position  INTEGER NOT NULL,
    name      TEXT NOT NULL,
    UNIQUE (playlist, type, xtream_id)
  );
  CREATE TABLE content (
    id          INTEGER PRIMARY KEY AUTOINCREMENT,
    playlist    INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type        TEXT NOT NULL,
    xtream_id   INTEGER NOT NULL,
    category    INTEGER NOT NULL,             -- the provider's id of it; -1 without one
    position    INTEGER NOT NULL,
    search_text TEXT NOT NULL,                -- normalizeSearchText of the title
    title_base  TEXT,                         -- normalizeTitle of films and series
    title_year  INTEGER,
    added_at    INTEGER NOT NULL,             -- epoch milliseconds; 0 when unknown
    metadata    TEXT,                         -- what the details added, as the next
    members     TEXT NOT NULL,                -- the members of XtreamContentRow, JSON without its braces
    UNIQUE (playlist, type, xtream_id)
  );
  CREATE INDEX content_in_order ON content (playlist, type, position);
  CREATE INDEX content_search ON content (search_text, playlist, type, category);
  CREATE INDEX content_by_title ON content (title_base, title_year) WHERE title_base IS NOT NULL;
  CREATE INDEX content_newest ON content (added_at, playlist, type, category);
  -- Far from the ids that providers give, so that neither is taken for the other.
  INSERT INTO sqlite_sequence (name, seq) VALUES ('categories', 1000000000), ('content', 1000000000);

  CREATE VIEW content_rows AS
    SELECT content.*, coalesce(categories.id, 0) AS category_id,
      '{"id":' || content.id || ',"category_id":' || coalesce(categories.id, 0)
        || ',' || members || coalesce(',' || metadata, '') || '}' AS row -- XtreamContentRow, JSON
    FROM content LEFT JOIN categories ON categories.playlist = content.playlist
      AND categories.type = content.type AND categories.xtream_id = content.category;

  -- What the user made of a catalogue names the provider's ids: it outlives the rows of the catalogue.
  CREATE TABLE hidden_categories (
    playlist  INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type      TEXT NOT NULL,
    xtream_id INTEGER NOT NULL,
    PRIMARY KEY (playlist, type, xtream_id)
  ) WITHOUT ROWID;
  CREATE TABLE locked_categories (
    playlist  INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type      TEXT NOT NULL,
    xtream_id INTEGER NOT NULL,
    PRIMARY KEY (playlist, type, xtream_id)
  ) WITHOUT ROWID;
  CREATE TABLE locked_groups (
    playlist INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    title    TEXT NOT NULL,
    PRIMARY KEY (playlist, title)
  ) WITHOUT ROWID;
  CREATE TABLE favorites (
    playlist     INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type         TEXT NOT NULL,
    xtream_id    INTEGER NOT NULL,
    added_at     TEXT NOT NULL,
    position     INTEGER,
    backdrop_url TEXT,
    PRIMARY KEY (playlist, type, xtream_id)
  ) WITHOUT ROWID;
  CREATE TABLE recent_items (
    playlist     INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type         TEXT NOT NULL,
    xtream_id    INTEGER NOT NULL,
    viewed_at    TEXT NOT NULL,
    backdrop_url TEXT,
    PRIMARY KEY (playlist, type, xtream_id)
  ) WITHOUT ROWID;
  CREATE TABLE playback_positions (
    playlist     INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    content_type TEXT NOT NULL,               -- vod, episode
    xtream_id    INTEGER NOT NULL,
    series_id    INTEGER,
    updated_at   TEXT NOT NULL,
    position     TEXT NOT NULL,               -- PlaybackPosition, JSON
    PRIMARY KEY (playlist, content_type, xtream_id)
  ) WITHOUT ROWID;
  CREATE TABLE source_pins (
    match_key  TEXT PRIMARY KEY,
    playlist   INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    xtream_id  INTEGER NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX source_pins_of_playlist ON source_pins (playlist);

  CREATE TABLE app_state (key TEXT PRIMARY KEY, value TEXT NOT NULL);   -- the pages'
  CREATE TABLE host_values (key TEXT PRIMARY KEY, value TEXT NOT NULL); -- the host's own, JSON
  CREATE TABLE tmdb_cache (key TEXT PRIMARY KEY, payload TEXT NOT NULL, updated_at INTEGER NOT NULL);

  -- What lists and searches leave out: all of it while the parental lock is active, else nothing.
  CREATE VIEW withheld_categories AS
    SELECT playlist, type, xtream_id FROM locked_categories
    WHERE (SELECT value FROM host_values WHERE key = 'parentalLockActive') = 'true';
  CREATE VIEW withheld_groups AS
    SELECT playlist, title FROM locked_groups
    WHERE (SELECT value FROM host_values WHERE key = 'parentalLockActive') = 'true';
  CREATE VIEW hidden_groups AS
    SELECT number AS playlist, value AS title FROM playlists, json_each(record, '$.hiddenGroupTitles');

  CREATE TABLE epg_sources (url TEXT PRIMARY KEY, position INTEGER NOT NULL);
  CREATE TABLE epg_mappings (channel_key TEXT PRIMARY KEY, epg_channel_id TEXT NOT NULL, playlist_id TEXT);

  CREATE TABLE downloads (id INTEGER PRIMARY KEY AUTOINCREMENT, item TEXT NOT NULL); -- DownloadItem and headers, JSON
  CREATE TABLE recordings (id INTEGER PRIMARY KEY AUTOINCREMENT, file_path TEXT NOT NULL UNIQUE, item TEXT NOT NULL);
  `,
  // The lines of a channel in the file. Older rows have them in their JSON.
  'ALTER TABLE m3u_channels ADD COLUMN raw TEXT',
  // Catalogues that are being saved for the first time: a half one must not be taken for a whole one.
  `
  CREATE TABLE unfinished_content (
    playlist INTEGER NOT NULL REFERENCES playlists ON DELETE CASCADE,
    type     TEXT NOT NULL,
    PRIMARY KEY (playlist, type)
  ) WITHOUT ROWID;
  `,
  // A title can be in several categories: locked by any of them, and in `content.category` with the first.
  `
  CREATE TABLE more_categories (
    category INTEGER NOT NULL,                -- the provider's id of it
    content  INTEGER NOT NULL REFERENCES content ON DELETE CASCADE,
    PRIMARY KEY (category, content)
  ) WITHOUT ROWID;
  CREATE INDEX more_categories_of_content ON more_categories (content);
  CREATE VIEW withheld_content AS
    SELECT content.id FROM withheld_categories AS locked
      JOIN more_categories AS more ON more.category = locked.xtream_id
      JOIN content ON content.id = more.content AND content.playlist = locked.playlist AND content.type = locked.type;
  `,
  // Guide channels that the user chose moved into the records of the sources. Those of lists were stored under the key of a
  // channel in the guide, which others may share: they stay with the channels that only differ in quality.
  `
  UPDATE playlists SET record = json_set(record, '$.guideChannels', json(chosen.channels))
  FROM (
    SELECT playlist, json_group_object(channel, json_array(guide_channel, '') || '') AS channels
    FROM (
      SELECT number AS playlist, substr(channel_key, length(prefix) + 1) AS channel, epg_channel_id AS guide_channel
      FROM (
        SELECT number, 'xtream:' || id || ':' AS prefix FROM playlists
        UNION ALL SELECT number, 'stalker:' || id || ':' FROM playlists
      ) JOIN epg_mappings ON substr(channel_key, 1, length(prefix)) = prefix
      UNION
      SELECT playlist, name, epg_channel_id FROM (
        SELECT playlist, name, epg_channel_id,
          min(station) OVER sharing = max(station) OVER sharing AS fits
        FROM (
          SELECT playlist, trim(channel ->> '$.name') AS name,
            coalesce(nullif(trim(channel ->> '$.tvg.id'), ''), nullif(trim(channel ->> '$.tvg.name'), ''),
              trim(channel ->> '$.name')) AS key,
            trim(replace(replace(replace(replace(replace(replace(search_text,
              ' uhd', ''), ' fhd', ''), ' hd', ''), ' sd', ''), ' 4k', ''), ' hevc', '')) AS station
          FROM m3u_channels WHERE EXISTS (SELECT 1 FROM epg_mappings)
        ) JOIN epg_mappings ON channel_key = key
        WINDOW sharing AS (PARTITION BY playlist, key)
      ) WHERE fits
    ) GROUP BY playlist
  ) AS chosen WHERE number = chosen.playlist;
  DROP TABLE epg_mappings;
  `,
  // Searches take any apostrophe for the one on keyboards.
  ['m3u_channels', 'content']
    .map(
      (table) => `
  UPDATE ${table} SET search_text = replace(replace(replace(search_text, '‘', ''''), '’', ''''), 'ʼ', '''')
  WHERE search_text GLOB '*[‘’ʼ]*';`,
    )
    .join(''),
];

/** Programmes lie under the data number of their import, so that a new guide replaces the old one at once. */
export const GUIDE_SCHEMA = [
  `
  CREATE TABLE epg_guides (
    url         TEXT PRIMARY KEY,
    data_number INTEGER NOT NULL,             -- the import that counts
    imported_at INTEGER NOT NULL              -- epoch milliseconds, at its beginning
  );
  CREATE TABLE epg_channels (
    id           INTEGER PRIMARY KEY,
    data_number  INTEGER NOT NULL,
    xmltv_id     TEXT NOT NULL,
    display_name TEXT NOT NULL,
    icon_url     TEXT,
    UNIQUE (data_number, xmltv_id)
  );
  CREATE TABLE epg_channel_names (
    name       TEXT NOT NULL,
    rank       INTEGER NOT NULL,              -- 0 exact id, 1 id in lower case, 2 normalizeSearchText of a display name
    channel_id INTEGER NOT NULL REFERENCES epg_channels ON DELETE CASCADE,
    PRIMARY KEY (name, rank, channel_id)
  ) WITHOUT ROWID;
  CREATE INDEX epg_channel_names_of_channel ON epg_channel_names (channel_id);
  CREATE TABLE epg_programs (
    channel_id  INTEGER NOT NULL REFERENCES epg_channels ON DELETE CASCADE,
    start       INTEGER NOT NULL,             -- epoch seconds
    stop        INTEGER NOT NULL,
    search_text TEXT NOT NULL,                -- normalizeSearchText of the title
    program     TEXT NOT NULL                 -- the texts of EpgProgram, JSON
  );
  -- For lookups and, read as a whole, for searches. A second index would make an import twice as long.
  CREATE INDEX epg_programs_of_channel ON epg_programs (channel_id, start, stop, search_text);
  `,
  // Searches take any apostrophe for the one on keyboards: guides count as old, and are read again.
  'UPDATE epg_guides SET imported_at = 0',
];
