-- The tables of the oldest books that the service still opens, apart from those of the auth library, which
-- brings its own along. This file stays as it is: whoever changes a table adds a step in database.ts.
PRAGMA user_version = 12;
CREATE TABLE live_version (
  workspace_id TEXT NOT NULL, field TEXT NOT NULL, version INTEGER NOT NULL,
  PRIMARY KEY (workspace_id, field)) STRICT;
CREATE TABLE mail (
  sequence INTEGER PRIMARY KEY, id TEXT NOT NULL, address TEXT NOT NULL COLLATE NOCASE,
  user_id TEXT REFERENCES user (id) ON DELETE SET NULL, template TEXT NOT NULL, subject TEXT NOT NULL,
  status TEXT NOT NULL, error TEXT, sent_at TEXT NOT NULL, views INTEGER NOT NULL, clicks INTEGER NOT NULL) STRICT;
CREATE TABLE mail_block (
  email TEXT PRIMARY KEY COLLATE NOCASE, reason TEXT NOT NULL, source TEXT NOT NULL,
  created_at TEXT NOT NULL) STRICT;
CREATE TABLE audit_entry (
  id TEXT PRIMARY KEY, timestamp TEXT NOT NULL, action TEXT NOT NULL,
  actorId TEXT, actorType TEXT NOT NULL, impersonatorId TEXT,
  entityType TEXT NOT NULL, entityId TEXT NOT NULL, orgId TEXT,
  metadata TEXT, ipAddress TEXT, userAgent TEXT) STRICT;
CREATE TABLE signing_secret (value TEXT NOT NULL) STRICT;
CREATE TABLE notification (
  id INTEGER PRIMARY KEY AUTOINCREMENT, user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  type TEXT NOT NULL, title TEXT NOT NULL, message TEXT NOT NULL, link TEXT,
  seen INTEGER NOT NULL, created_at TEXT NOT NULL) STRICT;
CREATE TABLE announcement (
  sequence INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, title TEXT NOT NULL, message TEXT NOT NULL,
  in_app INTEGER NOT NULL, email INTEGER NOT NULL, sms INTEGER NOT NULL,
  created_by TEXT REFERENCES user (id) ON DELETE SET NULL, created_at TEXT NOT NULL) STRICT;
CREATE TABLE feedback (
  id TEXT PRIMARY KEY, user_id TEXT REFERENCES user (id) ON DELETE SET NULL, kind TEXT NOT NULL,
  title TEXT NOT NULL, details TEXT NOT NULL, place TEXT, expected TEXT, actual TEXT,
  status TEXT NOT NULL, surface TEXT NOT NULL, client TEXT, app_version TEXT, created_at TEXT NOT NULL) STRICT;
CREATE TABLE credit_entry (
  sequence INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE,
  user_id TEXT NOT NULL, created_at TEXT NOT NULL,
  type TEXT NOT NULL, source TEXT NOT NULL, description TEXT NOT NULL,
  amount TEXT NOT NULL, credits_after TEXT NOT NULL, expires_at TEXT,
  feature TEXT, category TEXT, cost_usd TEXT, run_id TEXT, thread_id TEXT, workspace_id TEXT,
  cash TEXT, currency TEXT, invoice_id TEXT) STRICT;
CREATE INDEX credit_entry_by_user ON credit_entry (user_id);
CREATE TABLE api_key (
  id TEXT PRIMARY KEY, user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  name TEXT NOT NULL, start TEXT NOT NULL, hash TEXT NOT NULL UNIQUE, ai INTEGER NOT NULL, mcp INTEGER NOT NULL,
  enabled INTEGER NOT NULL, created_at TEXT NOT NULL, last_request TEXT) STRICT;
CREATE TABLE integration (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
  project_id TEXT, user_id TEXT REFERENCES user (id) ON DELETE SET NULL, integration_id TEXT NOT NULL,
  scope TEXT NOT NULL, label TEXT NOT NULL, identity TEXT, is_accepted INTEGER, fails_next_check INTEGER,
  status TEXT, checked_at TEXT) STRICT;
CREATE TABLE bank_connection (id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, facts TEXT NOT NULL) STRICT;
CREATE TABLE bank_account (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL,
  connection_id TEXT NOT NULL REFERENCES bank_connection(id) ON DELETE CASCADE, facts TEXT NOT NULL) STRICT;
CREATE TABLE bank_app (workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE PRIMARY KEY, facts TEXT NOT NULL) STRICT;
CREATE TABLE bank_consent (state TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, facts TEXT NOT NULL) STRICT;
CREATE TABLE social_profile (
  id TEXT PRIMARY KEY, user_id TEXT REFERENCES user (id) ON DELETE CASCADE, handle TEXT NOT NULL UNIQUE,
  choices TEXT NOT NULL, version INTEGER NOT NULL) STRICT;
CREATE TABLE social_tie (
  from_id TEXT NOT NULL REFERENCES social_profile (id) ON DELETE CASCADE, to_id TEXT NOT NULL REFERENCES social_profile (id) ON DELETE CASCADE, status TEXT NOT NULL, PRIMARY KEY (from_id, to_id)) STRICT;
CREATE TABLE social_invite (
  profile_id TEXT NOT NULL REFERENCES social_profile (id) ON DELETE CASCADE PRIMARY KEY, token TEXT NOT NULL UNIQUE, expires_at TEXT NOT NULL) STRICT;
CREATE TABLE bank_transaction (
  serial INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL UNIQUE, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, account_id TEXT NOT NULL,
  day TEXT NOT NULL, category_id TEXT, note TEXT, booking TEXT NOT NULL) STRICT;
CREATE INDEX bank_transaction_day ON bank_transaction (workspace_id, day);
CREATE TABLE spending_category (id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, facts TEXT NOT NULL) STRICT;
CREATE TABLE spending_rule (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, merchant_id TEXT NOT NULL, label TEXT NOT NULL,
  category_id TEXT NOT NULL, UNIQUE (workspace_id, merchant_id)) STRICT;
CREATE TABLE wealth_entry (
  sequence INTEGER PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, holding_id TEXT NOT NULL, receipt_id TEXT NOT NULL,
  recorded_at TEXT NOT NULL, undone_at TEXT, draft TEXT NOT NULL) STRICT;
CREATE INDEX wealth_entry_holding ON wealth_entry (workspace_id, holding_id);
CREATE TABLE wealth_setup (workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE PRIMARY KEY, setup TEXT NOT NULL) STRICT;
CREATE TABLE wealth_answer (
  workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE, key TEXT NOT NULL, answer TEXT NOT NULL, PRIMARY KEY (workspace_id, key)) STRICT;
CREATE TABLE wealth_reader (
  user_id TEXT PRIMARY KEY REFERENCES user(id) ON DELETE CASCADE, choices TEXT NOT NULL) STRICT;
CREATE TABLE approval_code (
  fingerprint TEXT PRIMARY KEY, digest TEXT NOT NULL, expires_at INTEGER NOT NULL) STRICT;
CREATE TABLE ai_key (
  user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE, provider TEXT NOT NULL,
  key TEXT NOT NULL, base_url TEXT, PRIMARY KEY (user_id, provider)) STRICT;
CREATE TABLE ai_thread (
  serial INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL UNIQUE,
  user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE, project_id TEXT,
  title TEXT NOT NULL DEFAULT '', title_origin TEXT NOT NULL DEFAULT 'derived',
  is_naming_claimed INTEGER NOT NULL DEFAULT 0, model_key TEXT, updated_at INTEGER NOT NULL) STRICT;
CREATE TABLE ai_message (
  thread_serial INTEGER NOT NULL REFERENCES ai_thread (serial) ON DELETE CASCADE,
  position INTEGER NOT NULL, id TEXT NOT NULL, body TEXT NOT NULL,
  PRIMARY KEY (thread_serial, position)) STRICT;
CREATE TABLE ai_waiting_call (
  user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
  run_id TEXT NOT NULL, tool_call_id TEXT NOT NULL, call TEXT NOT NULL,
  PRIMARY KEY (run_id, tool_call_id)) STRICT;
CREATE TABLE tool_session (
  id TEXT PRIMARY KEY, user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workspace_id TEXT REFERENCES organization (id) ON DELETE SET NULL,
  project_id TEXT, has_card INTEGER NOT NULL, used_at INTEGER NOT NULL) STRICT;
CREATE TABLE held_tool_call (
  id TEXT PRIMARY KEY, session_id TEXT NOT NULL REFERENCES tool_session (id) ON DELETE CASCADE, tool TEXT NOT NULL,
  args TEXT NOT NULL, digest TEXT NOT NULL, expires_at INTEGER NOT NULL, outcome TEXT) STRICT;
CREATE TABLE project (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
  name TEXT NOT NULL, created_at TEXT NOT NULL, logo TEXT, ai_changes INTEGER NOT NULL) STRICT;
CREATE TABLE upload (
  user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE, day TEXT NOT NULL) STRICT;
