import { config } from '@orvelle/config/app-config.ts';
import { Hono } from 'hono';
import { Refusal } from '../refusal.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';

const { maxFileSizeMB, dailyUploadLimit } = config.storage;

export function storageRoutes({ database: { sqlite }, clock }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS upload (
    user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE, day TEXT NOT NULL) STRICT`);

  function useAllowance(userId: string) {
    const day = clock.today();
    if (
      sqlite.prepare('SELECT 1 FROM upload WHERE user_id = ? AND day = ?').all(userId, day).length >=
      dailyUploadLimit
    )
      throw new Refusal(
        429,
        'UPLOAD_LIMIT',
        `You can upload ${dailyUploadLimit} images a day. Try again tomorrow.`,
      );
    sqlite.prepare('INSERT INTO upload VALUES (?, ?)').run(userId, day);
  }

  return new Hono<ServiceEnv>().post('/upload', async (c) => {
    const form = await c.req.formData().catch(() => null);
    const image = checkedImage(form?.get('file'));
    useAllowance(c.var.reader.id);
    // The application draws images from https and data addresses only, and this server has no https.
    return c.json({
      url: `data:${image.type};base64,${Buffer.from(await image.arrayBuffer()).toString('base64')}`,
    });
  });
}

function checkedImage(file: Blob | string | null | undefined) {
  if (!file || typeof file === 'string' || file.size === 0)
    throw new Refusal(400, 'NO_FILE', 'Choose an image to upload.');
  if (!/^image\/[\w.+-]+$/.test(file.type))
    throw new Refusal(415, 'NOT_AN_IMAGE', 'Only images can be uploaded.');
  if (file.size > maxFileSizeMB * 1024 * 1024)
    throw new Refusal(413, 'FILE_TOO_LARGE', `An image can be at most ${maxFileSizeMB} MB.`);
  return file;
}
