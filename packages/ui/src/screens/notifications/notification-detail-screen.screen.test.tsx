import { openScreen } from '@orvelle/screen-tests/open-screen.tsx';
import { it } from 'vitest';

it('finds no notification under an id that names another route of the service', async () => {
  const { main } = await openScreen('/notifications/unseen-count');
  await main.findByText('Notification not found');
});
