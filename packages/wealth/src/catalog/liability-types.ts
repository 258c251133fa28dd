import { type CuratedType, liability, liabilityWithInterest } from './curated-type.ts';

// biome-ignore format: one type to a line reads as the table it is
export const LIABILITY_TYPES: readonly CuratedType[] = [
  liabilityWithInterest('Residential mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'fix end date', 'term'),
  liabilityWithInterest('Buy-to-let mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term', 'interest-only flag'),
  liabilityWithInterest('Second-home mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term'),
  liabilityWithInterest('Commercial mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term', 'covenant'),
  liabilityWithInterest('Land / development loan', 'MORTGAGE', 'AMORTISING', 'rate', 'drawdown schedule'),

  liabilityWithInterest('Auto loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term', 'balloon'),
  liabilityWithInterest('Marine / aircraft loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term'),
  liabilityWithInterest('Equipment finance', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term', 'residual'),
  liabilityWithInterest('Margin loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'maintenance requirement'),
  liabilityWithInterest('Crypto-backed loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'LTV', 'liquidation price'),
  liabilityWithInterest('Lombard / pledged-asset loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'LTV'),

  liabilityWithInterest('Credit card', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),
  liabilityWithInterest('Overdraft', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),
  liabilityWithInterest('HELOC', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit', 'draw period end'),
  liabilityWithInterest('Personal line of credit', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),

  liabilityWithInterest('Personal loan', 'UNSECURED_LOAN', 'AMORTISING', 'rate', 'term', 'monthly payment'),
  liabilityWithInterest('Family / friend borrowing', 'UNSECURED_LOAN', 'AMORTISING', 'lender', 'rate', 'schedule'),
  liability('Buy now pay later', 'UNSECURED_LOAN', 'AMORTISING', 'provider', 'instalments remaining'),
  liability('Medical debt', 'UNSECURED_LOAN', 'AMORTISING', 'provider', 'plan term'),

  liabilityWithInterest('Federal student loan', 'STUDENT_LOAN', 'AMORTISING', 'servicer', 'rate', 'repayment plan'),
  liabilityWithInterest('Private student loan', 'STUDENT_LOAN', 'AMORTISING', 'lender', 'rate', 'term'),
  liabilityWithInterest('Income-contingent loan (UK Plan 1/2/5)', 'STUDENT_LOAN', 'AMORTISING', 'plan type', 'threshold', 'write-off year'),

  liabilityWithInterest('Business term loan', 'BUSINESS_DEBT', 'AMORTISING', 'lender', 'rate', 'term'),
  liabilityWithInterest('Director loan owed by you', 'BUSINESS_DEBT', 'AMORTISING', 'company', 'rate'),
  liabilityWithInterest('Invoice finance', 'BUSINESS_DEBT', 'AMORTISING', 'provider', 'advance rate'),

  liability('Deferred capital gains tax', 'TAX_LIABILITY', 'STATED', 'asset', 'estimated rate', 'trigger event'),
  liability('Income tax owed', 'TAX_LIABILITY', 'STATED', 'tax year', 'jurisdiction', 'due date'),
  liability('Estimated / payment on account', 'TAX_LIABILITY', 'STATED', 'tax year', 'instalment dates'),

  liability('Unfunded capital commitment', 'COMMITMENT', 'STATED', 'fund', 'committed', 'called', 'remaining'),
  liability('Personal guarantee', 'COMMITMENT', 'STATED', 'beneficiary', 'max exposure', 'term'),
  liability('Lease obligation', 'COMMITMENT', 'STATED', 'asset', 'term', 'monthly payment'),
  liability('Alimony / child support', 'COMMITMENT', 'STATED', 'term', 'monthly amount'),
];
