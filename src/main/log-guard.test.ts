import { expect, it, vi } from 'vitest';
import { guardLogTransport } from './log-guard.ts';

function consoleFailingWith(code: string) {
  const write = vi.fn<(entry: string) => void>(() => {
    throw Object.assign(new Error('write failed'), { code });
  });
  const transport = { level: 'debug', writeFn: write };
  guardLogTransport(transport);
  return { transport, write };
}

it.each(['EIO', 'EPIPE', 'ERR_STREAM_DESTROYED'])('gives the console up for good after %s', (code) => {
  const { transport, write } = consoleFailingWith(code);
  transport.writeFn('first');
  transport.writeFn('second');
  expect(write.mock.calls).toEqual([['first']]);
  expect(transport.level).toBe(false);
});

it('throws any other failure on', () => {
  const { transport } = consoleFailingWith('ENOSPC');
  expect(() => transport.writeFn('line')).toThrow('write failed');
  expect(transport.level).toBe('debug');
});
