import { createPrivateKey, randomBytes, randomUUID } from 'node:crypto';
import { wealthConfig } from '@orvelle/config/wealth.ts';
import type { OwnAppRefusalReason } from '@orvelle/wealth/banks/refusals.ts';
import { addDays } from '@orvelle/wealth/calendar.ts';
import type { BankConnectRequest, BankMergeAnswer, OwnBankAppForm } from '@orvelle/wealth/wire/banks.ts';
import { invalid, Refusal, wealthRefusal } from '../refusal.ts';
import type { Workspace } from '../request-context.ts';
import { byId } from '../spending/spending.ts';
import { holdingIn } from '../wealth/writes/desk.ts';
import {
  type BankContext,
  type BankSwitches,
  canPay,
  liveAccounts,
  liveConnections,
  PROVIDER,
  statusOf,
} from './bank-context.ts';
import { CONSENT_PATH, candidatesFor, canRefreshAt, isImporting, offeredCountries } from './bank-reads.ts';
import type { Landing, StoredConnection, StoredConsent } from './bank-store.ts';
import { holdingFedBy, mergeDrafts, receiptsOf } from './feed.ts';
import { INSTITUTIONS, inventAccounts } from './invented-banks.ts';
import { openSync } from './sync.ts';

const CONSENT_LASTS_MS = 15 * 60_000;
const IMPORT_MS = 10_000;

const ownAppRefusal = (status: 400 | 409, reason: OwnAppRefusalReason, message: string) =>
  new Refusal(status, reason, message, {
    error: `wealth.banks.own_app.errors.${reason.toLowerCase()}`,
    details: { reason },
  });

export function demandBankOwner({ role }: Workspace) {
  if (role !== 'owner') throw wealthRefusal('forbidden', "Only the owner can change the workspace's banks.");
}

export type Banks = ReturnType<typeof openBanks>;

/** The one way to change banks, for routes and tools alike. Callers check rights and open the transaction. */
export function openBanks(deps: Omit<BankContext, 'switches'>, importMs = IMPORT_MS) {
  const switches = { isClosed: !wealthConfig.banks.enabled, price: '0', importMs, savesInactiveApps: false };
  const context: BankContext = { ...deps, switches };
  const { clock, store, transactions, ledger, origin } = context;
  const sync = openSync(context);

  const connection = (workspaceId: string, id: string) => byId(liveConnections(context, workspaceId), id);
  const account = (workspaceId: string, id: string) => byId(liveAccounts(context, workspaceId), id);

  const tooFewCredits = (message: string) =>
    new Refusal(402, 'INSUFFICIENT_CREDITS', message, {
      details: { reason: 'INSUFFICIENT_CREDITS', creditsNeeded: switches.price },
    });

  /** Answers the address of the bank's page. */
  function askConsent(workspaceId: string, readerId: string, request: BankConnectRequest): string {
    const { country, institutionId, customerType, reconnectConnectionId } = request;
    const renewed = reconnectConnectionId ? connection(workspaceId, reconnectConnectionId) : null;
    const countries = offeredCountries(context, workspaceId);
    if (countries.length === 0)
      throw ownAppRefusal(409, 'OWN_APP_REQUIRED', 'Set up your bank connection first.');
    if (store.app(workspaceId)?.active === false)
      throw ownAppRefusal(409, 'OWN_APP_REFUSED', 'Your app is not active yet.');
    const bank = byId(INSTITUTIONS, institutionId);
    if (
      bank.country !== country ||
      !countries.includes(country) ||
      !bank.customerTypes.includes(customerType)
    )
      throw invalid(`${bank.name} is not offered for that country and account type.`);
    if (renewed && (renewed.institution.id !== bank.id || renewed.customerType !== customerType))
      throw invalid('A reconnect renews the same bank and account type.');
    if (!renewed && !canPay(context, workspaceId))
      throw tooFewCredits('Your balance is too low to connect an account.');
    const state = randomBytes(24).toString('base64url');
    const expiresAt = new Date(clock.now().getTime() + CONSENT_LASTS_MS).toISOString();
    store.removeConsentsUntil(clock.now().toISOString());
    store.saveConsent(state, { workspaceId, readerId, institutionId, customerType, expiresAt });
    return `${origin}${CONSENT_PATH}?state=${state}`;
  }

  /** A bank that was connected before keeps its connection and its accounts, so nothing arrives twice. */
  function approve({ workspaceId, readerId, institutionId, customerType }: StoredConsent): Landing {
    const { id, name, logoUrl, country, accessDays } = byId(INSTITUTIONS, institutionId);
    const isStillAllowed =
      !switches.isClosed &&
      ledger.store.ownerOf(workspaceId)?.id === readerId &&
      offeredCountries(context, workspaceId).includes(country);
    if (!isStillAllowed) return { bankError: 'failed' };

    const earlier = store
      .connections(workspaceId)
      .find((known) => known.institution.id === id && known.customerType === customerType);
    const approved: StoredConnection = {
      id: randomUUID(),
      institution: { id, name, logoUrl, country },
      customerType,
      usesOwnApp: !PROVIDER.platformConnections,
      connectedOn: clock.today(),
      lastSyncedAt: null,
      ...earlier,
      status: 'ACTIVE',
      accessEndsOn: addDays(clock.today(), accessDays),
      importStartedAt: clock.now().toISOString(),
    };
    store.saveConnection(workspaceId, approved);
    const added = earlier ? [] : inventAccounts(approved, store.accounts(workspaceId));
    for (const each of added) store.saveAccount(workspaceId, each);
    return sync.startImport(workspaceId, approved) ? { bankImport: approved.id } : { bankError: 'credits' };
  }

  function demandRefreshable(workspaceId: string, id: string) {
    const found = connection(workspaceId, id);
    const { name } = found.institution;
    if (statusOf(found, clock.today()) !== 'ACTIVE')
      throw wealthRefusal('conflict', `Access to ${name} has ended. Reconnect it first.`);
    if (isImporting(store.accountsOf(workspaceId, found)))
      throw wealthRefusal('conflict', `The history of ${name} is still being imported.`);
    const retryAt = canRefreshAt(found, clock.now());
    if (retryAt)
      throw new Refusal(429, 'RATE_LIMITED', `${name} was refreshed within the last hour.`, {
        details: { retryAt },
      });
    return found;
  }

  /** The holdings that its accounts fed stay as they are, and are kept by hand from then on. */
  function disconnect(workspaceId: string, id: string, deleteTransactions: boolean) {
    const found = connection(workspaceId, id);
    store.saveConnection(workspaceId, { ...found, status: 'DISCONNECTED' });
    if (!deleteTransactions) return;
    for (const each of store.accountsOf(workspaceId, found))
      transactions.removeTransactions(workspaceId, each.id);
  }

  return {
    context,
    connection,
    askConsent,
    approve,
    demandRefreshable,
    disconnect,
    stop: sync.stop,

    setSwitches(change: Partial<BankSwitches>) {
      Object.assign(switches, change);
      sync.restartImportTimers();
    },

    demandOpen() {
      if (switches.isClosed)
        throw wealthRefusal('not_found', 'Bank connections are not open for this account.');
    },

    refresh(workspaceId: string, id: string) {
      const refreshed = { ...demandRefreshable(workspaceId, id), refreshedAt: clock.now().toISOString() };
      store.saveConnection(workspaceId, refreshed);
      sync.readAll(workspaceId, refreshed);
      if (store.accountsOf(workspaceId, refreshed).every(({ pausedReason }) => pausedReason))
        throw tooFewCredits('Your balance is too low to update any account.');
    },

    merge(workspaceId: string, accountId: string, holdingId: string): BankMergeAnswer {
      const merged = account(workspaceId, accountId);
      const desk = ledger.deskFor(workspaceId, 'DOCUMENT');
      const target = holdingIn(desk.book, holdingId);
      const own = holdingFedBy(desk.book, merged);
      if (own === target) return { mode: 'unchanged', receiptId: null };
      if (!own || !candidatesFor(context, workspaceId, merged).includes(target))
        throw wealthRefusal('conflict', `${merged.name} can no longer be merged into ${target.name}.`);
      const { receiptId } = ledger.append(workspaceId, mergeDrafts(desk, merged, own, target));
      return { mode: 'merged', receiptId };
    },

    /** The reader's holding loses all that the account wrote on it. */
    unlink(workspaceId: string, accountId: string) {
      const linked = account(workspaceId, accountId);
      const fedNow = () => holdingFedBy(ledger.store.book(workspaceId), linked);
      const holding = fedNow();
      if (!holding || holding.written[0]?.facts?.bankAccountId === accountId)
        throw wealthRefusal('conflict', `${linked.name} already has a holding of its own.`);
      // The reader's answer to what was earned since the bank's balance would turn that balance into earnings.
      const since = holding.written.findIndex(({ facts }) => facts?.bankAccountId === accountId);
      if (holding.written.slice(since).some(({ explains }) => explains))
        throw wealthRefusal(
          'superseded',
          `You have explained a newer balance of ${holding.name}. Undo that first.`,
        );
      for (const receiptId of receiptsOf(holding, linked))
        ledger.store.undo(workspaceId, receiptId, clock.now().toISOString());
      const bank = connection(workspaceId, linked.connectionId);
      // Where that has undone a merge, the account has its own holding again, with the balance of the day of
      // the merge, and only needs today's. Otherwise it gets a new holding.
      if (fedNow()) sync.feed(workspaceId, bank, linked);
      else sync.startFeed(workspaceId, bank, linked, false);
    },

    /** The key is only parsed, to see that it can be read, and never kept. Answers the warnings. */
    saveApp(workspaceId: string, { applicationId, privateKey }: OwnBankAppForm): string[] {
      try {
        createPrivateKey(privateKey);
      } catch {
        throw ownAppRefusal(400, 'INVALID_KEY', 'That private key could not be read.');
      }
      const saved = store.app(workspaceId);
      if (saved && saved.applicationId !== applicationId)
        throw ownAppRefusal(409, 'APP_CHANGED', 'Remove your current app before adding a different one.');
      const active = !switches.savesInactiveApps;
      store.saveApp(workspaceId, {
        applicationId,
        active,
        createdAt: saved?.createdAt ?? clock.now().toISOString(),
      });
      return active ? [] : ['INACTIVE'];
    },

    removeApp(workspaceId: string) {
      store.removeApp(workspaceId);
      for (const { id, usesOwnApp } of liveConnections(context, workspaceId))
        if (usesOwnApp) disconnect(workspaceId, id, false);
    },
  };
}
