// The codes with which the service refuses a project write, in the body's `error` field.

export const LAST_PROJECT_ERROR = 'LAST_PROJECT';
export const PROJECT_LIMIT_ERROR = 'PROJECT_LIMIT';
export const NO_ACTIVE_ORGANIZATION_ERROR = 'NO_ACTIVE_ORGANIZATION';
export const PROJECT_DELETE_FORBIDDEN_ERROR = 'PROJECT_DELETE_FORBIDDEN';
/** Only a signed-in owner or admin may let the AI apply changes without approval. */
export const PROJECT_SETTING_FORBIDDEN_ERROR = 'PROJECT_SETTING_FORBIDDEN';
