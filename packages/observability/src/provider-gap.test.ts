import { afterEach, expect, it, vi } from 'vitest';
import { hasDesktopGap, missingDesktopSdk } from './desktop-gap.ts';
import { createProviderGapAnnouncer } from './provider-gap.ts';
import { logReportingGap, setReportingLogger } from './reporting-logger.ts';

afterEach(() => {
  setReportingLogger(undefined);
  vi.restoreAllMocks();
});

it('lets each announcer speak once', () => {
  const lines: string[] = [];
  setReportingLogger((line) => lines.push(line));
  const here = createProviderGapAnnouncer(missingDesktopSdk('here'));
  const there = createProviderGapAnnouncer({ surface: 'there', reason: 'sleeps', remedy: 'Wake it.' });
  for (const announce of [here, here, there, there]) announce('posthog');
  expect(lines).toEqual([
    '[observability] error reporting is inactive here: the selected provider "posthog" ships no Electron SDK. Select sentry to report errors from the desktop app.',
    '[observability] error reporting is inactive there: the selected provider "posthog" sleeps. Wake it.',
  ]);
});

it('warns on the console where there is no logger, or one that throws', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  logReportingGap('first');
  setReportingLogger(() => {
    throw new Error('disk full');
  });
  logReportingGap('second');
  expect(warn.mock.calls).toEqual([['first'], ['second']]);
});

it.each([
  [{ posthog: { publicKey: 'key' } }, true],
  [{ posthog: { publicKey: 'key' }, sentry: { dsn: 'dsn' } }, false],
  [{ posthog: { publicKey: '' } }, false],
  [{}, false],
])('with the providers %j there is a gap: %s', (providers, expected) => {
  expect(hasDesktopGap(providers)).toBe(expected);
});
