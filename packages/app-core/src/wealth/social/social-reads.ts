import type { ApiClient } from '../../api/api-routes.ts';
import { readAnswer, readIfServed } from '../../api/read-answer.ts';
import { WEALTH_QUERY_ROOT } from '../stale-reads.ts';

export const SOCIAL_KEY = [WEALTH_QUERY_ROOT, 'social'] as const;
export const SOCIAL_PROFILE_KEY = [...SOCIAL_KEY, 'profile'] as const;

export async function readProfilePage({ wealth: { social } }: ApiClient) {
  const [profile, earned] = await Promise.all([
    readAnswer(social.profile.$get()),
    readIfServed(social.cards.$get()),
  ]);
  return { profile, cards: earned?.cards ?? [] };
}

export async function readSocial(api: ApiClient) {
  const { social } = api.wealth;
  const [own, { boards }, friends, friendsBoard, cohort] = await Promise.all([
    readProfilePage(api),
    readAnswer(social.boards.$get()),
    readAnswer(social.friends.$get()),
    readIfServed(social.friends.board.$get()),
    readIfServed(social.cohort.$get()),
  ]);
  return {
    ...own,
    boards,
    friends,
    friendsBoard: friendsBoard?.windows ?? [],
    cohort: cohort?.standing ?? null,
  };
}

export type SocialData = Awaited<ReturnType<typeof readSocial>>;
