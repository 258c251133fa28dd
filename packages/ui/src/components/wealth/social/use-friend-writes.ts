import { isRefused, readRefusal } from '@orvelle/app-core/api/read-answer.ts';
import type { SocialFriends, SocialPerson } from '@orvelle/wealth/wire/social.ts';
import { useWrite } from '../../../hooks/use-write.ts';
import { useWealthApi } from '../api.ts';
import { useSaveFailedToast, useSocialDesk } from './use-social-desk.ts';

interface FriendWrite {
  send(): Promise<Response>;
  /** Whether the lists show that the write has landed, for when its answer was lost. */
  showsIn(lists: SocialFriends): boolean;
  isRefusalSilent?: boolean;
}

const holds = (people: SocialPerson[], wanted: string) => people.some(({ handle }) => handle === wanted);

const isGone = (handle: string) => (lists: SocialFriends) =>
  !holds([...lists.friends, ...lists.pendingIn, ...lists.pendingOut], handle);

export type FriendWrites = ReturnType<typeof useFriendWrites>;

/** Sends one write at a time, each followed by a read of the three lists and of nothing else. */
export function useFriendWrites() {
  const { friends } = useWealthApi().wealth.social;
  const desk = useSocialDesk();
  const sayFailed = useSaveFailedToast();
  const write = useWrite();

  const run = ({ send, showsIn, isRefusalSilent = false }: FriendWrite) =>
    write.run(async () => {
      const response = await send().catch(() => null);
      const lists = await desk.readFriendsAgain();
      if (response?.ok) return;
      const wasRefused = response !== null && isRefused(await readRefusal(response));
      if (wasRefused) return void (isRefusalSilent || sayFailed());
      if (!lists) sayFailed('in-doubt');
      else if (!showsIn(lists)) sayFailed();
    });

  return {
    busy: write.isBusy,
    onRequest: (handle: string) =>
      run({
        send: () => friends.request.$post({ json: { handle } }),
        showsIn: (lists) => holds([...lists.pendingOut, ...lists.friends], handle.trim().toLowerCase()),
        // Showing a refusal would tell which handles exist, and who has blocked the reader.
        isRefusalSilent: true,
      }),
    onAccept: (handle: string) =>
      run({
        send: () => friends[':handle'].accept.$post({ param: { handle } }),
        showsIn: (lists) => holds(lists.friends, handle),
      }),
    onRemove: (handle: string) =>
      run({ send: () => friends[':handle'].$delete({ param: { handle } }), showsIn: isGone(handle) }),
    onBlock: (handle: string) =>
      run({ send: () => friends[':handle'].block.$post({ param: { handle } }), showsIn: isGone(handle) }),
  };
}
