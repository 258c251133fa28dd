import type { CustomerType } from '../vocab/banks.ts';

const fold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim();

/** "societe generale" finds Société Générale. */
export function filterInstitutions<Bank extends { name: string }>(
  list: readonly Bank[],
  query: string,
): Bank[] {
  const needle = fold(query);
  return list.filter(({ name }) => fold(name).includes(needle));
}

/**
 * The bank that a reconnect reopens. It renews one consent, so no other bank will do, not even one of the
 * same name. A widget provider lists one umbrella entry, and its connections carry "<entry>:<bank>".
 */
export function reconnectInstitution<Bank extends { id: string; customerTypes: readonly CustomerType[] }>(
  list: readonly Bank[],
  target: { id: string; customerType: CustomerType },
): Bank | null {
  const isSameBank = (id: string) => target.id === id || target.id.startsWith(`${id}:`);
  return list.find((bank) => isSameBank(bank.id) && bank.customerTypes.includes(target.customerType)) ?? null;
}
