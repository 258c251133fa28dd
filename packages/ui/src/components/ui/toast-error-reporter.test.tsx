import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { cleanup, render, waitFor } from '@testing-library/react';
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { ToastErrorReporter } from './toast-error-reporter.tsx';

afterEach(() => {
  cleanup();
  toast.dismiss();
});

it('counts each error toast once by its id, and never sends its text', async () => {
  toast.dismiss();
  const track = vi.fn();
  render(<ToastErrorReporter />, {
    wrapper: withSeams({ analytics: { track, needsConsentBanner: () => false } }),
  });
  toast.success('Saved', { id: 'saved' });
  toast.error('Nora may not do that', { id: 'refused' });
  toast.error('Nor this', { id: 'refused' });
  toast.error('Something else');
  toast.error('Not an amount', { id: 'We could not read "48,000 hidden from Jonas".' });
  await waitFor(() =>
    expect(track.mock.calls).toEqual([
      ['error_shown', { code: 'refused', source: 'toast' }],
      ['error_shown', { code: 'unlabelled', source: 'toast' }],
      ['error_shown', { code: 'unlabelled', source: 'toast' }],
    ]),
  );
});
