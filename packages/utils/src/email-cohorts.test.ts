import { expect, it } from 'vitest';
import { summarize, toRateSeries } from './email-cohorts.ts';

const point = (date: string, template: string, tracked: boolean, sent: number, uniqueOpens: number) => ({
  date,
  template,
  tracked,
  sent,
  delivered: sent,
  views: uniqueOpens,
  uniqueOpens,
  uniqueClicks: uniqueOpens / 10,
});

const SERIES = [
  point('2026-03-02', 'welcome', true, 100, 50),
  point('2026-03-02', 'announcement', true, 300, 30),
  point('2026-03-03', 'welcome', false, 100, 0),
  point('2026-03-01', 'custom', true, 0, 0),
];

it('pools the tracked mail of a day before it divides', () => {
  expect(toRateSeries(SERIES)).toEqual([
    { date: '2026-03-01', openRate: 0, clickRate: 0 },
    { date: '2026-03-02', openRate: 0.2, clickRate: 0.02 },
  ]);
});

it('sums all points of a template, tracked or not', () => {
  expect(summarize(SERIES)).toMatchObject([
    { template: 'welcome', tracked: true, sent: 200, openRate: 0.25, clickToOpenRate: 0.1 },
    { template: 'announcement' },
    { template: 'custom', openRate: 0, clickToOpenRate: 0 },
  ]);
});
