/**
 * Rounds the decimal that a number stands for, read at 15 digits. The point moves by the exponent:
 * multiplied by 100, 1.005 would be 100.49999999999999.
 */
function roundAt(value: number, decimals: number, round: (shifted: number) => number): number {
  const [mantissa, exponent] = value.toExponential(14).split('e');
  const shifted = Number(`${mantissa}e${Number(exponent) + decimals}`);
  const rounded = Number(`${round(shifted)}e${-decimals}`);
  return Number.isFinite(rounded) ? rounded : value;
}

/** The ledger's own scale, and the most decimals a credit amount is ever shown with. */
export const MAX_CREDIT_DECIMALS = 6;

/** For amounts from zero up. */
export const roundHalfUp = (value: number, decimals: number): number => roundAt(value, decimals, Math.round);

/** For amounts from zero up. Noise below the ledger's scale goes first, or it would raise a price by a cent. */
export const roundUp = (value: number, decimals: number): number =>
  roundAt(roundHalfUp(value, MAX_CREDIT_DECIMALS), decimals, Math.ceil);
