import { APIError } from 'better-auth/api';

export const FOREIGN_PICTURE = 'Upload the picture instead of giving its address.';

/**
 * Whether a picture is one as the upload route answers it, or none. The server of any other address would learn when
 * and from where people look at the one who set it.
 */
export const isUploadedPicture = (url: string | null | undefined) =>
  !url || /^data:image\/[\w.+-]+;base64,[\w+/=]*$/.test(url);

/** For every way in which an account gets its picture: a sign-up, a change of the profile, or an operator. */
export async function refuseForeignPicture({ image }: { image?: string | null }) {
  if (!isUploadedPicture(image)) throw new APIError('BAD_REQUEST', { message: FOREIGN_PICTURE });
}
