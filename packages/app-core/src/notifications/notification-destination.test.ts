import { expect, it } from 'vitest';
import { resolveNotificationDestination } from './notification-destination.ts';

const shell = { webUrl: 'https://web.example', canNavigate: (path: string) => path.startsWith('/settings') };
const route = (pathname: string, search: string) => ({ kind: 'route', pathname, search });
const external = (url: string) => ({ kind: 'external', url });

it.each([
  ['https://bank.example/a?b', external('https://bank.example/a?b')],
  ['http://bank.example', external('http://bank.example')],
  ['/settings/billing', route('/settings/billing', '')],
  ['/settings/billing?checkout=1#top', route('/settings/billing', '?checkout=1#top')],
  ['/settings#a?b', route('/settings', '#a?b')],
  ['/pricing?from=app', external('https://web.example/pricing?from=app')],
  ['/\\evil.example', external('https://web.example/\\evil.example')],
  ['//evil.example/settings', null],
  ['settings/billing', null],
  ['javascript:go()', null],
  ['mailto:a@b.example', null],
  ['HTTPS://bank.example', null],
  [' https://bank.example', null],
  ['', null],
  [null, null],
])('the link %j leads to %j', (link, destination) => {
  expect(resolveNotificationDestination(link, shell)).toEqual(destination);
});
