import { useAuthSeam } from '@orvelle/app-core/seams/seams.tsx';
import { useWealthHost } from '@orvelle/ui/components/wealth/host.tsx';
import { waitFor } from '@testing-library/react';
import { toast } from 'sonner';
import { expect, it } from 'vitest';
import { openScreen, toasts } from './open-screen.tsx';

function Greeting() {
  const name = useAuthSeam().useSession().user?.name;
  const { organizationId } = useWealthHost().useWorkspace();
  return (
    <button type="button" onClick={() => toast(`${name} in ${organizationId}`)}>
      Greet
    </button>
  );
}

it.each(['nora', 'olga', 'nora'] as const)(
  'shows an element to %s, and nothing of the test before',
  async (as) => {
    const { main, user, client, control } = await openScreen(<Greeting />, { as, now: '2025-03-04' });
    const { body } = await client.get<{ user: { name: string }; session: { activeOrganizationId: string } }>(
      '/auth/get-session',
    );

    await user.click(await main.findByRole('button', { name: 'Greet' }));
    await waitFor(() =>
      expect(toasts()).toEqual([`${body.user.name} in ${body.session.activeOrganizationId}`]),
    );
    expect(new Date().getFullYear()).toBe(2025);
    await control.order('clock', { now: '2028-02-29' });
    expect(new Date().getFullYear()).toBe(2028);
  },
);
