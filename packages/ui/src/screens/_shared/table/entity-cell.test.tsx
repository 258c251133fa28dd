import { EnglishTexts } from '@orvelle/app-core/i18n/english-texts.tsx';
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { EntityCell } from './entity-cell.tsx';

afterEach(cleanup);

const entity = { entityId: 'f7a3c921-58d4', entityType: 'organization' };

it.each([
  [{ entityName: 'Nora Berg', entityEmail: 'n@b.example' }, ['NB', 'Nora Berg', 'Workspace']],
  [{ entityName: null, entityEmail: 'n@b.example', entityType: 'user' }, ['n@b.example', 'User']],
  [{ entityType: 'api_key' }, ['F', 'f7a3c921...', 'api_key']],
])('%j reads %j', (props, texts) => {
  render(<EntityCell {...entity} {...props} />, { wrapper: EnglishTexts });
  for (const text of texts) expect(screen.getByText(text)).toBeTruthy();
});

it('asks for its entity once, not again while that loads', async () => {
  const onClickAction = vi.fn();
  const { rerender } = render(<EntityCell {...entity} clickable onClickAction={onClickAction} />, {
    wrapper: EnglishTexts,
  });
  await userEvent.click(screen.getByRole('button'));
  rerender(<EntityCell {...entity} clickable loading onClickAction={onClickAction} />);
  await userEvent.click(screen.getByRole('button'));
  expect(onClickAction.mock.calls).toEqual([[entity.entityId, 'organization']]);
});
