import { type OpenScreen, openScreen, toasts } from '@orvelle/screen-tests/open-screen.tsx';
import { signIn } from '@orvelle/service-standin/test-client.ts';
import type { SocialProfile } from '@orvelle/wealth/wire/social.ts';
import { fireEvent, screen, waitFor, within } from '@testing-library/react';
import { toast } from 'sonner';
import { expect, it } from 'vitest';

const ROUTE = '/social/profile';
const PROFILE = '/wealth/social/profile';
const NOT_SAVED = 'That did not save. Try again.';
const SWITCHED_ELSEWHERE =
  'You switched workspace in another window, so this one now shows the workspace you are in.';
const FIGURE_ROW = 'Your net worth in USD and its change';

const patches = ({ requests }: OpenScreen) =>
  requests.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
const option = (name: string) => screen.findByText<HTMLButtonElement>(name, { selector: '[role=radio]' });
const chosen = () =>
  [...document.querySelectorAll('[role=radio][aria-checked=true]')].map((o) => o.textContent);
const field = (label: string) => screen.findByLabelText<HTMLInputElement>(label, { selector: 'input' });
const atRest = () => waitFor(async () => expect((await option('Private')).disabled).toBe(false));
const held = ({ control }: OpenScreen) =>
  waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));

async function choose({ user }: OpenScreen, name: string) {
  await atRest();
  await user.click(await option(name));
}

async function agree({ user }: OpenScreen) {
  await screen.findByText('Your badges');
  await user.click(screen.getByText('Make it visible'));
  await waitFor(() => expect(screen.queryByText('What becomes visible')).toBeNull());
}

async function decline({ user }: OpenScreen, row: string) {
  await screen.findByText(row);
  await user.click(screen.getByText('Not now'));
}

async function enter({ user }: OpenScreen, label: string, text: string) {
  await user.clear(await field(label));
  await user.paste(text);
  await user.tab();
}

it('asks before each widening, also after leaving and returning, and before no narrowing', async () => {
  const app = await openScreen(ROUTE, { as: 'maja' });
  await choose(app, 'Names only');
  await choose(app, 'Public');
  await screen.findByText('The names you gave your holdings, and their asset class');
  await agree(app);

  await app.goTo('/social');
  await screen.findByText('30-day change');
  await app.goTo(ROUTE);
  await choose(app, 'Figure');
  await decline(app, FIGURE_ROW);
  expect(String(app.requests.findLast(({ path }) => path.endsWith('/preview'))?.query)).toBe(
    'intent=PROFILE&netWorth=FIGURE',
  );
  await app.user.click(screen.getByRole('switch', { name: 'Show my photo' }));
  await decline(app, 'Your badges');

  await choose(app, 'Private');
  await waitFor(() =>
    expect(toasts()).toEqual(['Your profile is private again. Links and cards stop working now.']),
  );
  expect(patches(app)).toEqual([
    { holdingsVisibility: 'NAMES' },
    { visibility: 'PUBLIC' },
    { visibility: 'PRIVATE' },
  ]);
});

it('offers no consent until the list is on screen', async () => {
  const app = await openScreen(ROUTE);
  const isOffered = () => !screen.getByText<HTMLButtonElement>('Make it visible').disabled;
  const path = '/wealth/social/preview';
  await choose(app, 'Figure');
  await decline(app, FIGURE_ROW);

  await app.control.fault({ path, effect: 'hold' });
  await choose(app, 'Figure');
  await held(app);
  expect([isOffered(), screen.queryByText(FIGURE_ROW)]).toEqual([false, null]);
  await app.user.click(screen.getByText('Not now'));

  await app.control.fault({ path, effect: 'refuse', status: 500 });
  await choose(app, 'Figure');
  await app.control.order('release-answers');
  await screen.findByText(/^We could not load what becomes visible/);
  expect(isOffered()).toBe(false);
});

it('asks when a change on another device has made a widening of a choice', async () => {
  const app = await openScreen(ROUTE, { as: 'maja' });
  await atRest();
  const elsewhere = await signIn(app.service, 'maja');
  await elsewhere.patch(PROFILE, { visibility: 'PUBLIC' });
  await choose(app, 'Figure');
  await decline(app, FIGURE_ROW);
  expect(chosen()[0]).toBe('Public');

  await elsewhere.patch(PROFILE, { visibility: 'PRIVATE', netWorth: 'FIGURE' });
  await choose(app, 'Unlisted');
  await decline(app, FIGURE_ROW);
  expect(patches(app)).toEqual([]);
});

it('publishes nothing that another device added while the list stood open', async () => {
  const app = await openScreen(ROUTE, { as: 'maja' });
  const elsewhere = await signIn(app.service, 'maja');
  await choose(app, 'Public');
  await screen.findByText('Your badges');
  await elsewhere.patch(PROFILE, { netWorth: 'FIGURE' });
  await app.user.click(screen.getByText('Make it visible'));
  await screen.findByText(/^Your choices were changed elsewhere/);
  await screen.findByText(FIGURE_ROW);

  await app.control.fault({ path: '/wealth/social/preview', effect: 'disconnect' });
  await app.user.click(screen.getByText('Make it visible'));
  await decline(app, 'We could not load what becomes visible. Close this and try again.');
  expect(patches(app)).toEqual([]);
});

it('after a lost answer asks before every widening, and still lets the reader take it back', async () => {
  const app = await openScreen(ROUTE, { as: 'maja' });
  await choose(app, 'Public');
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'drop' });
  await app.control.fault({ path: PROFILE, method: 'GET', effect: 'disconnect', times: 'always' });
  await agree(app);
  await screen.findByText(/^Your last change may have been saved/);
  await waitFor(() =>
    expect(toasts()).toEqual(['No answer came, so this may have gone through. Look before you try again.']),
  );

  await choose(app, 'Figure');
  await decline(app, FIGURE_ROW);
  await choose(app, 'Private');
  await waitFor(() => expect(chosen()[0]).toBe('Private'));
  expect(patches(app)).toEqual([{ visibility: 'PUBLIC' }, { visibility: 'PRIVATE' }]);
  await waitFor(() => expect(screen.queryByText(/^Your last change/)).toBeNull());
});

it('tells a write that failed from one whose answer alone was lost', async () => {
  const app = await openScreen(ROUTE);
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'drop' });
  await choose(app, '25-34');
  await waitFor(() => expect(chosen()).toContain('25-34'));
  await atRest();
  expect(toasts()).toEqual([]);

  // A 409 also says that another window has switched workspace, which the frame tells by itself.
  const told = { 400: [NOT_SAVED], 409: [NOT_SAVED, SWITCHED_ELSEWHERE], 500: [NOT_SAVED] };
  for (const status of [400, 409, 500] as const) {
    toast.dismiss();
    await waitFor(() => expect(toasts()).toEqual([]));
    await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'refuse', status });
    await choose(app, 'Private');
    await atRest();
    await waitFor(() => expect(toasts().toSorted()).toEqual(told[status]));
    expect([chosen()[0], (await field('Handle')).getAttribute('aria-invalid')]).toEqual(['Public', null]);
  }
});

it('says under each field what is wrong with its own value', async () => {
  const app = await openScreen(ROUTE);
  const noteUnder = async (label: string) =>
    document.getElementById((await field(label)).getAttribute('aria-describedby') ?? '')?.textContent;
  const judged = async (label: string, text: string, note: string) => {
    await enter(app, label, text);
    await waitFor(async () => expect(await noteUnder(label)).toBe(note));
  };
  await judged('Handle', '../Admin', 'Lower-case letters, numbers and hyphens, 3 to 30 characters');
  expect(patches(app)).toEqual([]);
  await judged('Handle', 'amira', 'Taken');
  await judged('Handle', 'settings', 'That word is reserved');
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'refuse', status: 409 });
  await judged('Handle', 'nora', NOT_SAVED);
  await judged('Handle', 'nora', 'Saved');
  await judged('Profile name', ' Orvelle ', 'That name is reserved');
  expect(await noteUnder('Handle')).toBe('Saved');

  await app.user.click(screen.getByText('Edit links'));
  await judged(
    'Website',
    'javascript:alert(1)',
    'Use your name on that network, or a full web address for the website.',
  );
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'disconnect' });
  await judged('LinkedIn', 'https://www.linkedin.com/in/nora-l/?x=1', NOT_SAVED);
  await app.user.click(await field('LinkedIn'));
  await app.user.click(within(screen.getByRole('dialog')).getAllByText('Close')[0]!);
  await screen.findByText('linkedin.com/in/nora-l · lindqvist.example');
  expect(toasts()).not.toContain(NOT_SAVED);
});

it('throws no typed link away: Escape leaves the field first, and says what is wrong', async () => {
  const app = await openScreen(ROUTE);
  await app.user.click(await screen.findByText('Edit links'));
  await app.user.type(await field('X'), 'nora-l{Escape}');
  await screen.findByText('Use your name on that network, or a full web address for the website.');
  await app.user.clear(await field('X'));
  await app.user.type(await field('X'), 'nora_l{Escape}');
  await waitFor(() => expect(patches(app)).toEqual([{ linkX: 'nora_l' }]));
  await app.user.keyboard('{Escape}');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});

it('saves no half-typed handle, but a whole one that goes with its page', async () => {
  const app = await openScreen(ROUTE);
  await app.user.type(await field('Handle'), '-x');
  // With this Enter an input method takes over what is being composed, as for a Japanese name.
  fireEvent.keyDown(await field('Handle'), { key: 'Enter', isComposing: true });
  fireEvent.blur(await field('Handle'));
  await atRest();
  await app.user.type(await field('Handle'), 'y');
  await app.goTo('/social');
  await waitFor(() => expect(patches(app)).toEqual([{ handle: 'nora-lindqvist-xy' }]));
});

it('sends writes in turn, drops none, and wipes nothing that is being typed', async () => {
  const app = await openScreen(ROUTE);
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'hold' });
  await enter(app, 'Handle', 'first');
  await held(app);
  await enter(app, 'Profile name', 'Nora L');
  await enter(app, 'Handle', 'nora-lindqvist');
  await app.user.type(await field('Handle'), '-x');
  expect([patches(app).length, (await option('Private')).disabled]).toEqual([1, true]);

  await app.control.order('release-answers');
  await atRest();
  expect(patches(app)).toEqual([
    { handle: 'first' },
    { profileName: 'Nora L' },
    { handle: 'nora-lindqvist' },
  ]);
  expect((await field('Handle')).value).toBe('nora-lindqvist-x');

  // The press that leaves the field must also reach the choice.
  await app.user.click(await option('Private'));
  await waitFor(async () =>
    expect((await app.client.get<SocialProfile>(PROFILE)).body).toMatchObject({
      visibility: 'PRIVATE',
      handle: 'nora-lindqvist-x',
    }),
  );
});

it('lets no read that was on its way undo a write', async () => {
  const app = await openScreen(ROUTE);
  await atRest();
  await app.control.fault({ path: PROFILE, method: 'GET', effect: 'hold' });
  const reading = app.queryClient.invalidateQueries({ queryKey: ['wealth', 'social'] });
  await held(app);
  await choose(app, 'Private');
  await waitFor(() => expect(chosen()[0]).toBe('Private'));
  await app.control.order('release-answers');
  await reading;
  await app.user.click(screen.getByText('Share'));
  await screen.findByText(/^Your profile is private. Set it/);
});

it('sends no waiting write once its reader has left', async () => {
  const app = await openScreen(ROUTE);
  await app.control.fault({ path: PROFILE, method: 'PATCH', effect: 'hold' });
  await enter(app, 'Handle', 'first');
  await enter(app, 'Profile name', 'Nora L');
  await held(app);
  app.queryClient.clear();
  await app.control.order('release-answers');
  await screen.findByText(NOT_SAVED);
  expect(patches(app)).toEqual([{ handle: 'first' }]);
});
