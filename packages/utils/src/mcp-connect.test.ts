import { expect, it } from 'vitest';
import { cursorDeeplink } from './mcp-connect.ts';

it.each(['https://example.com/api/mcp?a=~~~>>>???', 'https://bücher.example/€'])(
  'the install link gives back its name and %s',
  (url) => {
    const { searchParams } = new URL(cursorDeeplink('a&b c', url));
    expect(searchParams.get('name')).toBe('a&b c');
    const bytes = Uint8Array.from(atob(searchParams.get('config') ?? ''), (byte) => byte.charCodeAt(0));
    expect(new TextDecoder().decode(bytes)).toBe(`{"url":"${url}"}`);
  },
);
