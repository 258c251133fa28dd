import { oneAtATime } from '@orvelle/utils/helpers/one-at-a-time.ts';
import { widens } from '@orvelle/wealth/widens.ts';
import type { SocialFriends, SocialProfile, SocialProfilePatch } from '@orvelle/wealth/wire/social.ts';
import { notifyManager, type QueryClient } from '@tanstack/react-query';
import { createStore } from 'zustand';
import type { ApiClient } from '../../api/api-routes.ts';
import { isRefused, type RefusalError, readAnswer } from '../../api/read-answer.ts';
import { fieldsOf, holdsPatch, needsConsent, type ProfileField, SHARING_FIELDS } from './consent.ts';
import { SOCIAL_KEY } from './social-reads.ts';

/**
 * "invalid", "reserved" and "taken" are the service's judgement of the value. "failed" says nothing about it,
 * and "in-doubt" means that it may have been saved.
 */
export type ProfileWriteOutcome = 'saved' | 'invalid' | 'reserved' | 'taken' | 'failed' | 'in-doubt';

/** What a write can change in the answers that the social page and the page of the own profile have read. */
interface Known {
  profile: SocialProfile;
  friends: SocialFriends;
}

interface DeskState {
  writesOnTheirWay: number;
  /** The fields of writes that may have landed, until the profile is known again. */
  inDoubt: readonly ProfileField[];
}

function outcomeOf({ status, code, details }: RefusalError): ProfileWriteOutcome {
  if (status === 409 && code !== 'WORKSPACE_CHANGED') return 'taken';
  if (status === 400) return details.reason === 'reserved' ? 'reserved' : 'invalid';
  return 'failed';
}

export type SocialDesk = ReturnType<typeof createSocialDesk>;

/**
 * Takes one person's writes to their profile, and sends them one after another. The desk outlives the
 * screens: a write that is on its way, or in doubt, still is after leaving and returning. `isOpen` turns
 * false when that person has left.
 */
export function createSocialDesk(api: ApiClient, queryClient: QueryClient, isOpen: () => boolean) {
  const { social } = api.wealth;
  const store = createStore<DeskState>(() => ({ writesOnTheirWay: 0, inDoubt: [] }));
  const newest: Partial<Known> = {};
  const oneByOne = oneAtATime();

  /** Puts an answer of the service into what both pages have read, and resolves once they have been told. */
  async function keep(answer: Partial<Known>) {
    if (!isOpen()) return;
    Object.assign(newest, answer);
    // `setQueriesData` would call the whole read a success. Then a part that had failed would be read no more.
    for (const read of queryClient.getQueryCache().findAll({ queryKey: SOCIAL_KEY }))
      if (read.state.data) read.setState({ data: { ...read.state.data, ...answer } });
    await new Promise<void>((resolve) => notifyManager.schedule(resolve));
  }

  async function keepProfile(profile: SocialProfile) {
    await keep({ profile });
    store.setState({ inDoubt: [] });
    return profile;
  }

  const readProfile = () => readAnswer(social.profile.$get()).then(keepProfile, () => null);

  function inTurn<Result>(work: () => Promise<Result>) {
    const count = (more: number) =>
      store.setState(({ writesOnTheirWay }) => ({ writesOnTheirWay: writesOnTheirWay + more }));
    count(1);
    return oneByOne(work).finally(() => count(-1));
  }

  async function send(patch: SocialProfilePatch): Promise<ProfileWriteOutcome> {
    // The person has left, and the write would go out under the name of the next one.
    if (!isOpen()) return 'failed';
    try {
      await keepProfile(await readAnswer(social.profile.$patch({ json: patch })));
      return 'saved';
    } catch (error) {
      if (isRefused(error)) return outcomeOf(error);
      store.setState(({ inDoubt }) => ({ inDoubt: [...inDoubt, ...fieldsOf(patch)] }));
      const profile = await readProfile();
      if (!profile) return 'in-doubt';
      return holdsPatch(profile, patch) ? 'saved' : 'failed';
    }
  }

  return {
    store,
    save: (patch: SocialProfilePatch) => inTurn(() => send(patch)),
    /**
     * Saves a change that needs no consent as `shown` stands. Another device may have changed the profile
     * since, so whatever could share more of some profile is judged again on a fresh read.
     */
    saveUnasked: (patch: SocialProfilePatch, shown: SocialProfile) =>
      inTurn(async () => {
        if (!needsConsent(shown, patch, SHARING_FIELDS)) return send(patch);
        const fresh = await readProfile();
        if (fresh) return needsConsent(fresh, patch, []) ? 'needs-consent' : send(patch);
        // A failed read must not keep anybody from sharing less.
        return widens(shown, patch) ? 'failed' : send(patch);
      }),
    readProfileAgain: () => inTurn(readProfile),
    /** Answers null when the read fails. The lists on screen then stay as they are. */
    async readFriendsAgain() {
      const friends = await readAnswer(social.friends.$get()).catch(() => null);
      if (friends) await keep({ friends });
      return friends;
    },
    /** Runs a route's read. What a write has learnt meanwhile is newer, and replaces that part of it. */
    async load<Data extends Pick<Known, 'profile'>>(read: (api: ApiClient) => Promise<Data>): Promise<Data> {
      const before = { ...newest, ...store.getState() };
      const data = await read(api);
      const { inDoubt } = store.getState();
      if (inDoubt.length > 0 && inDoubt === before.inDoubt && newest.profile === before.profile)
        await keepProfile(data.profile);
      const changed = Object.entries(newest).filter(([name, value]) => value !== before[name as keyof Known]);
      return { ...data, ...Object.fromEntries(changed) };
    },
  };
}
