import type { ModelOption, ModelSelection, ProviderOption } from '@orvelle/ai/model-option.ts';
import { EnglishTexts } from '@orvelle/app-core/i18n/english-texts.tsx';
import { cleanup, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { ModelPicker, type ModelPickerProps } from './model-picker.tsx';

Element.prototype.scrollIntoView ??= () => {};
afterEach(() => {
  cleanup();
  localStorage.clear();
  vi.restoreAllMocks();
});

const PROVIDERS: ProviderOption[] = [
  { id: 'codex', name: 'Codex', kind: 'runner', connected: true },
  { id: 'xai', name: 'xAI', kind: 'api', connected: false },
  { id: 'openai', name: 'OpenAI', kind: 'api', connected: true },
  { id: 'platform', name: 'House', kind: 'builtin', connected: true },
];
const MODELS: ModelOption[] = [
  { key: 'codex@local@big', provider: 'codex', modelId: 'big', effortLevels: ['low', 'xhigh'] },
  { key: 'openai::small', provider: 'openai', modelId: 'small', label: 'Small One' },
  { key: 'openai::mid', provider: 'openai', modelId: 'mid' },
  {
    key: 'openai::big',
    provider: 'openai',
    modelId: 'big',
    recommended: true,
    effortLevels: ['medium'],
    defaultEffort: 'medium',
  },
  { key: 'platform::a', provider: 'platform', modelId: 'a' },
  { key: 'platform::b', provider: 'platform', modelId: 'b', recommended: true },
];
const ON_CODEX: ModelSelection = {
  backend: 'runner',
  provider: 'codex',
  modelKey: 'codex@local@big',
  modelId: 'big',
  effort: 'xhigh',
};

function show(first: Partial<ModelPickerProps> = {}) {
  const props = {
    open: true,
    providers: PROVIDERS,
    modelsFor: (id: string) => MODELS.filter(({ provider }) => provider === id),
    current: ON_CODEX,
    onOpenChange: vi.fn(),
    onSet: vi.fn(),
  };
  const { rerender } = render(<ModelPicker {...props} {...first} />, { wrapper: EnglishTexts });
  return {
    ...props,
    change: (next: Partial<ModelPickerProps>) => rerender(<ModelPicker {...props} {...next} />),
  };
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const press = (name: string) => userEvent.click(button(name));
const level = () => screen.getByRole('radio', { checked: true }).textContent;
const rows = () =>
  within(screen.getByRole('list'))
    .getAllByRole('button')
    .map((row) => row.firstChild?.textContent);

it('keeps a stored level until the real ladder is there, and takes no model’s default for a choice', async () => {
  const { change, onSet } = show({
    loading: true,
    modelsFor: () => [{ ...(MODELS[0] as ModelOption), effortLevels: undefined }],
  });
  expect(button('Set').disabled).toBe(true);
  change({ modelsFor: () => [] });
  change({});
  expect(level()).toBe('xhigh');

  await press('OpenAI');
  expect(level()).toBe('medium');
  await press('Codex');
  expect(level()).toBe('xhigh');
  await press('OpenAI');
  await press('Set');
  expect(onSet.mock.calls).toEqual([
    [{ backend: 'cloud', provider: 'openai', modelKey: 'openai::big', modelId: 'big' }],
  ]);
});

it('starts every opening from the selection in force, also one that comes late', async () => {
  const { change } = show({ current: null });
  expect(button('Set').disabled).toBe(true);
  change({});
  await press('OpenAI');
  await userEvent.type(screen.getByRole('searchbox'), ' SMALL o');
  expect(rows()).toEqual(['Small One']);

  change({ open: false });
  change({});
  expect([rows(), level(), button('Codex').getAttribute('aria-pressed')]).toEqual([['big'], 'xhigh', 'true']);
});

it('sets the built-in pane from its note, even while loading, and without a level', async () => {
  const { onSet } = show({ loading: true, pickerLabels: { builtinNote: 'Our own.' } });
  await press('House');
  expect(screen.getByText('Our own.')).toBeTruthy();
  await press('Set');
  expect(onSet.mock.calls).toEqual([
    [{ backend: 'cloud', provider: 'platform', modelKey: 'platform::b', modelId: 'b' }],
  ]);
});

it('sets nothing from a pane that is not connected', async () => {
  const onConnectProvider = vi.fn();
  show({ providers: PROVIDERS.slice(1), onConnectProvider });
  expect(screen.getByRole('button', { name: 'Codex', description: 'Unavailable' })).toBeTruthy();
  expect(button('Set').disabled).toBe(true);

  await press('xAI');
  await press('Connect xAI');
  expect(onConnectProvider).toHaveBeenCalledWith('xai');
  expect(button('Set').disabled).toBe(true);
});

it('stays open with its choice when setting fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { onSet, onOpenChange } = show();
  onSet.mockRejectedValueOnce(new Error('refused'));
  await press('Set');
  expect(onOpenChange).not.toHaveBeenCalled();
  await press('Set');
  expect(onOpenChange.mock.calls).toEqual([[false]]);
});

it('lifts starred models in their own order, selects none by it, and keeps them for one person', async () => {
  localStorage.setItem('model_favorites:nora', '[1]');
  const { change } = show({ favoritesNamespace: 'nora' });
  const star = (name: string) =>
    userEvent.click(within(button(name).parentElement as HTMLElement).getByRole('switch'));
  await press('OpenAI');
  await press('Small One');
  await star('mid');
  await star('big');
  expect(rows()).toEqual(['mid', 'big', 'Small One']);
  expect(button('Small One').getAttribute('aria-pressed')).toBe('true');
  await star('mid');
  expect(localStorage.getItem('model_favorites:nora')).toBe('["openai::big"]');

  change({ favoritesNamespace: 'erik' });
  expect(rows()).toEqual(['Small One', 'mid', 'big']);
});
