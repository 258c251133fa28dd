import { type ExternalToast, toast } from 'sonner';

/** A warning that stays until it is closed or withdrawn. */
export const STANDING = { duration: Number.POSITIVE_INFINITY, closeButton: true };

const offers = new Set<string | number>();

/** An offer such as "Undo" belongs to the workspace in which it was made. */
export const offerInWorkspace = (message: string, offer: ExternalToast) =>
  void offers.add(toast.success(message, offer));

/** Called when the window leaves a workspace. */
export function withdrawOffers() {
  for (const id of offers) toast.dismiss(id);
  offers.clear();
}
