import { expect, it } from 'vitest';
import { classifyDevice, parseUserAgent } from './user-agent.ts';

const on = (system: string, tokens: string) => `Mozilla/5.0 (${system}) AppleWebKit/537.36 ${tokens}`;

it.each([
  [
    on('Windows NT 10.0', 'Chrome/130.0 Electron/45.0 Safari/537.36'),
    'Orvelle desktop app',
    'Windows',
    'desktop',
  ],
  [on('Windows NT 10.0', 'Chrome/120.0 Safari/537.36 Edg/120.0'), 'Edge 120', 'Windows', 'desktop'],
  [on('X11; Linux', 'Chrome/119.0 Safari/537.36 OPR/105.0'), 'Opera 105', 'Linux', 'desktop'],
  [on('Linux; Android 14', 'SamsungBrowser/23.0 Chrome/115.0'), 'Samsung Internet 23', 'Android', 'mobile'],
  [on('iPhone; like Mac OS X', 'CriOS/120.0 Safari/604.1'), 'Chrome 120', 'iOS', 'mobile'],
  [on('Macintosh', 'Version/17.1 Safari/605.1.15'), 'Safari 17', 'macOS', 'desktop'],
  [on('iPad', 'Safari/604.1'), 'Safari', 'iOS', 'tablet'],
  [on('Unheard of', 'Version/3'), 'Unknown Browser', 'Unknown OS', 'desktop'],
  ['Orvelle/7 CFNetwork/1490 Darwin/23.2.0', 'Orvelle mobile app', 'iOS', 'mobile'],
  ['okhttp/4.12.0', 'Orvelle mobile app', 'Android', 'mobile'],
  ['curl/8.4.0', 'curl 8.4.0', 'Unknown OS', 'desktop'],
  [null, 'Unknown Browser', 'Unknown OS', 'desktop'],
])('%s is %s on %s', (agent, browser, os, device) => {
  expect([parseUserAgent(agent), classifyDevice(agent)]).toEqual([{ browser, os }, device]);
});
