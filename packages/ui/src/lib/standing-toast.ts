/** A warning that stays until it is closed or withdrawn. */
export const STANDING = { duration: Number.POSITIVE_INFINITY, closeButton: true };
