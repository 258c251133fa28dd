import { type CuratedType, liability } from './curated-type.ts';

// biome-ignore format: one type to a line reads as the table it is
export const LIABILITY_TYPES: readonly CuratedType[] = [
  liability('Residential mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'fix end date', 'term'),
  liability('Buy-to-let mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term', 'interest-only flag'),
  liability('Second-home mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term'),
  liability('Commercial mortgage', 'MORTGAGE', 'AMORTISING', 'rate', 'term', 'covenant'),
  liability('Land / development loan', 'MORTGAGE', 'AMORTISING', 'rate', 'drawdown schedule'),

  liability('Auto loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term', 'balloon'),
  liability('Marine / aircraft loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term'),
  liability('Equipment finance', 'SECURED_LOAN', 'AMORTISING', 'rate', 'term', 'residual'),
  liability('Margin loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'maintenance requirement'),
  liability('Crypto-backed loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'LTV', 'liquidation price'),
  liability('Lombard / pledged-asset loan', 'SECURED_LOAN', 'AMORTISING', 'rate', 'LTV'),

  liability('Credit card', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),
  liability('Overdraft', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),
  liability('HELOC', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit', 'draw period end'),
  liability('Personal line of credit', 'REVOLVING_CREDIT', 'REVOLVING', 'APR', 'limit'),

  liability('Personal loan', 'UNSECURED_LOAN', 'AMORTISING', 'rate', 'term', 'monthly payment'),
  liability('Family / friend borrowing', 'UNSECURED_LOAN', 'AMORTISING', 'lender', 'rate', 'schedule'),
  liability('Buy now pay later', 'UNSECURED_LOAN', 'AMORTISING', 'provider', 'instalments remaining'),
  liability('Medical debt', 'UNSECURED_LOAN', 'AMORTISING', 'provider', 'plan term'),

  liability('Federal student loan', 'STUDENT_LOAN', 'AMORTISING', 'servicer', 'rate', 'repayment plan'),
  liability('Private student loan', 'STUDENT_LOAN', 'AMORTISING', 'lender', 'rate', 'term'),
  liability('Income-contingent loan (UK Plan 1/2/5)', 'STUDENT_LOAN', 'AMORTISING', 'plan type', 'threshold', 'write-off year'),

  liability('Business term loan', 'BUSINESS_DEBT', 'AMORTISING', 'lender', 'rate', 'term'),
  liability('Director loan owed by you', 'BUSINESS_DEBT', 'AMORTISING', 'company', 'rate'),
  liability('Invoice finance', 'BUSINESS_DEBT', 'AMORTISING', 'provider', 'advance rate'),

  liability('Deferred capital gains tax', 'TAX_LIABILITY', 'STATED', 'asset', 'estimated rate', 'trigger event'),
  liability('Income tax owed', 'TAX_LIABILITY', 'STATED', 'tax year', 'jurisdiction', 'due date'),
  liability('Estimated / payment on account', 'TAX_LIABILITY', 'STATED', 'tax year', 'instalment dates'),

  liability('Unfunded capital commitment', 'COMMITMENT', 'STATED', 'fund', 'committed', 'called', 'remaining'),
  liability('Personal guarantee', 'COMMITMENT', 'STATED', 'beneficiary', 'max exposure', 'term'),
  liability('Lease obligation', 'COMMITMENT', 'STATED', 'asset', 'term', 'monthly payment'),
  liability('Alimony / child support', 'COMMITMENT', 'STATED', 'term', 'monthly amount'),
];
