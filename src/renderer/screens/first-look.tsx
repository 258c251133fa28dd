import { Horizon } from '@orvelle/ui/components/app/horizon.tsx';
import { Mark } from '@orvelle/ui/components/app/mark.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { Card } from '@orvelle/ui/components/ui/card.tsx';
import { useCallback, useEffect, useState } from 'react';
import { nativeApi } from '../lib/native-api.ts';

interface Portfolio {
  asOf: string;
  baseCurrency: string;
  netWorth: { base: string | null };
}

type Reading = { state: 'loading' } | { state: 'failed' } | { state: 'read'; portfolio: Portfolio };

async function readPortfolio(): Promise<Portfolio> {
  const { status, body } = await nativeApi.backend.request({
    method: 'GET',
    path: '/api/wealth/portfolio',
    headers: { accept: 'application/json' },
  });
  if (status !== 200) throw new Error(`The service answered ${status}`);
  return JSON.parse(body);
}

export function FirstLook() {
  const [reading, setReading] = useState<Reading>({ state: 'loading' });
  const read = useCallback(() => {
    setReading({ state: 'loading' });
    readPortfolio().then(
      (portfolio) => setReading({ state: 'read', portfolio }),
      (error) => {
        console.error('The books could not be read', error);
        setReading({ state: 'failed' });
      },
    );
  }, []);
  useEffect(read, [read]);

  return (
    <main className="relative grid h-screen place-items-center overflow-hidden bg-sidebar p-6">
      <Horizon />
      <Card className="relative w-full max-w-sm gap-8 p-8 shadow-popover">
        <h1 className="flex items-center gap-2.5 text-xl font-semibold tracking-[-0.015em]">
          <Mark className="size-7" />
          Orvelle
        </h1>
        <div aria-live="polite" className="min-h-24">
          {reading.state === 'loading' && <Loading />}
          {reading.state === 'failed' && <Failed onRetry={read} />}
          {reading.state === 'read' && <NetWorth {...reading.portfolio} />}
        </div>
      </Card>
    </main>
  );
}

function NetWorth({ netWorth, baseCurrency, asOf }: Portfolio) {
  const day = new Date(`${asOf}T00:00:00`).toLocaleDateString('en', { dateStyle: 'medium' });
  return (
    <>
      <p className="text-muted-foreground">Net worth</p>
      <Amount value={netWorth.base} currency={baseCurrency} />
      <p className="mt-1 text-muted-foreground figures">
        as of {day} · in {baseCurrency}
      </p>
    </>
  );
}

/** Whole units in full ink, cents one step quieter. */
function Amount({ value, currency }: { value: string | null; currency: string }) {
  if (value === null) return <p className="text-hero-sm font-semibold">unknown</p>;
  const format = new Intl.NumberFormat('en', { style: 'currency', currency });
  const parts = format.formatToParts(value as Intl.StringNumericLiteral); // a text keeps every digit
  const cents = parts.findIndex(({ type }) => type === 'decimal');
  const text = (from: number, to?: number) =>
    parts
      .slice(from, to)
      .map((part) => part.value)
      .join('');
  return (
    <p className="figures text-hero-sm font-semibold tracking-[-0.025em]">
      {cents < 0 ? text(0) : text(0, cents)}
      {cents >= 0 && <span className="text-muted-foreground">{text(cents)}</span>}
    </p>
  );
}

function Loading() {
  return (
    <div role="status" aria-label="Loading" className="grid animate-pulse gap-2">
      <i className="h-4 w-20 rounded bg-muted" />
      <i className="h-10 w-56 rounded bg-muted" />
      <i className="h-4 w-40 rounded bg-muted" />
    </div>
  );
}

function Failed({ onRetry }: { onRetry: () => void }) {
  return (
    <div role="alert" className="grid justify-items-start gap-4">
      <p>
        <b className="font-medium">Your books can’t be reached right now.</b>{' '}
        <span className="text-muted-foreground">They are safe with the service; nothing is lost.</span>
      </p>
      <Button variant="outline" onClick={onRetry}>
        Try again
      </Button>
    </div>
  );
}
