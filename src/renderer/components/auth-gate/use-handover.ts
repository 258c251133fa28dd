import { routes } from '@orvelle/config/routes.ts';
import { LOST_ANSWER_TOAST_ID } from '@orvelle/ui/screens/security/lost-answer.ts';
import { useEffect } from 'react';
import { toast } from 'sonner';
import { session } from '../../lib/session/session-store.ts';
import { router } from '../../router.ts';
import { UPDATE_READY_TOAST_ID } from '../root-chrome/update-ready-notice.tsx';

/** Toasts and the location outlive the tree of the person they belong to, so they are cleared for the next. */
export function useHandover() {
  useEffect(
    () =>
      // Heard in the store, not after the render: whoever changed the person may toast or navigate at once.
      session.store.subscribe(({ user }, { user: previous }) => {
        if (user?.id === previous?.id) return;
        // That warning names nobody, and tells on the sign-in screen that the password may be the new one.
        const kept: unknown[] = user
          ? [UPDATE_READY_TOAST_ID]
          : [UPDATE_READY_TOAST_ID, LOST_ANSWER_TOAST_ID];
        // On arrival too: a late answer to the last person may have toasted over the sign-in screen.
        for (const { id } of toast.getToasts()) if (!kept.includes(id)) toast.dismiss(id);
        // On leaving only: a link opened while nobody is signed in is meant for who comes.
        if (previous) router.history.replace(routes.dashboard);
      }),
    [],
  );
}
