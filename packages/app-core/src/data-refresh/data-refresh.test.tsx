import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { publishDataRefresh, useDataRefresh } from './data-refresh.ts';

afterEach(cleanup);

it('calls the latest callback of each mounted screen, in the order they came', () => {
  const heard: string[] = [];
  const mount = (initialProps: string) =>
    renderHook((name) => useDataRefresh('wealth', () => heard.push(name)), { initialProps });
  const first = mount('first');
  mount('second');
  first.rerender('first again');
  publishDataRefresh(['projects', 'wealth']);
  first.unmount();
  publishDataRefresh(['wealth']);
  expect(heard).toEqual(['first again', 'second', 'second']);
});
