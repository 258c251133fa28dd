export interface ActiveOrganizationRead {
  data: { id: string } | null;
  isPending: boolean;
  error?: { status?: number; code?: string } | null;
}

/** How the service says that the session's workspace is gone, or is the reader's no more. */
const GONE_STATUSES = [400, 403, 404];
const GONE_CODES = ['ORGANIZATION_NOT_FOUND', 'USER_IS_NOT_A_MEMBER_OF_THE_ORGANIZATION'];

/** A refusal for another reason says nothing of the workspace. */
const isGone = ({ status, code }: NonNullable<ActiveOrganizationRead['error']>) =>
  GONE_STATUSES.some((each) => each === status) && (!code || GONE_CODES.includes(code));

/** A read that failed says nothing: taken for "none", it would move the reader out of their workspace. */
export function activeOrganizationOf({ data, isPending, error }: ActiveOrganizationRead) {
  if (error && isGone(error)) return { id: null, isPending: false };
  return { id: data?.id ?? null, isPending: isPending || (!data && Boolean(error)) };
}
