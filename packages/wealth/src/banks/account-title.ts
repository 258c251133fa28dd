/** Whether the name's last word is the currency code, as in "Joint account (GBP)". */
export function nameCarriesCurrency(name: string, currency: string | null | undefined): boolean {
  const code = currency?.trim().toUpperCase();
  return (
    !code ||
    name
      .toUpperCase()
      .match(/[\p{L}\p{N}]+/gu)
      ?.at(-1) === code
  );
}

export function bankAccountTitle(name: string, currency: string | null | undefined): string {
  if (nameCarriesCurrency(name, currency)) return name.trim();
  return `${name.trim()} ${currency?.trim()}`.trim();
}
