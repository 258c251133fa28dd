export interface ActiveOrganizationRead {
  data: { id: string } | null;
  isPending: boolean;
  error?: { status?: number } | null;
}

/** How the service says that the session's workspace is gone, or is the reader's no more. */
const GONE_STATUSES = [400, 403, 404];

/** A read that failed says nothing: taken for "none", it would move the reader out of their workspace. */
export function activeOrganizationOf({ data, isPending, error }: ActiveOrganizationRead) {
  if (GONE_STATUSES.some((status) => status === error?.status)) return { id: null, isPending: false };
  return { id: data?.id ?? null, isPending: isPending || (!data && Boolean(error)) };
}
