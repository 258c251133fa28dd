const PROJECT_ID_PATTERN = /^[a-z0-9]{9,64}$/i;

/** A project's id names its data on this device, so nothing else may stand in it. */
export const isValidProjectId = (value: unknown): value is string =>
  typeof value === 'string' && PROJECT_ID_PATTERN.test(value);

function assertProjectId(projectId: string) {
  if (!isValidProjectId(projectId)) throw new Error(`Invalid workspace project id: ${projectId}`);
}

/** Under what a person's chats in a workspace are stored. Empty while the person is not known. */
export function chatNamespace(userId: string, projectId?: string | null): string {
  if (typeof projectId !== 'string') return userId;
  assertProjectId(projectId);
  return userId && `${userId}-${projectId}`;
}
