import { useAnalyticsSeam } from '@orvelle/app-core/seams/seams.tsx';
import { useEffect, useState } from 'react';
import { useSonner } from 'sonner';

const UNLABELLED_TOAST_CODE = 'unlabelled';
/** An id that was written for this. Anything else may repeat what somebody typed. */
const LABEL = /^[\w-]+$/;

/**
 * Counts each error toast once, by its id. Its text is not sent, since it can name a
 * person or what they typed.
 */
export function ToastErrorReporter() {
  const { toasts } = useSonner();
  const analytics = useAnalyticsSeam();
  const [reportedIds] = useState(() => new Set<string | number>());

  useEffect(() => {
    for (const { id, type } of toasts) {
      if (type !== 'error' || reportedIds.has(id)) continue;
      reportedIds.add(id);
      analytics.track('error_shown', {
        code: typeof id === 'string' && LABEL.test(id) ? id : UNLABELLED_TOAST_CODE,
        source: 'toast',
      });
    }
  }, [toasts, analytics, reportedIds]);

  return null;
}
