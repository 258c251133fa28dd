import { expect, it } from 'vitest';
import { browserBroadcast } from './browser-broadcast.ts';

it('hands over the detail, or null, for as long as one listens', () => {
  const heard: unknown[] = [];
  const stop = browserBroadcast().subscribe('topic', (detail) => heard.push(detail));
  browserBroadcast().publish('topic', 0);
  browserBroadcast().publish('other', 1);
  window.dispatchEvent(new Event('topic'));
  stop();
  browserBroadcast().publish('topic', 2);
  expect(heard).toEqual([0, null]);
});
