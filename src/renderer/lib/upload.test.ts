import { expect, it, vi } from 'vitest';
import { setToken } from './backend/bearer.ts';
import { uploadImage } from './upload.ts';

const upload = vi.hoisted(() => vi.fn());
vi.mock('./native-api.ts', () => ({ nativeApi: { backend: { upload } } }));

function send(status: number, body: string) {
  upload.mockResolvedValue({ status, body });
  return uploadImage(new Blob([Uint8Array.of(1, 2)], { type: 'image/png' }), 'image.png', 'logos');
}

it('stores an image as public, with the bearer', async () => {
  setToken('bearer');
  expect(await send(201, '{"url":"https://files.example/1.png"}')).toBe('https://files.example/1.png');
  expect(upload).toHaveBeenLastCalledWith({
    path: '/api/storage/upload',
    headers: { authorization: 'Bearer bearer' },
    file: { name: 'image.png', type: 'image/png', bytes: Uint8Array.of(1, 2) },
    fields: { folder: 'logos', visibility: 'public' },
  });
});

it.each([
  [413, '{"error":"Too large","url":"x"}', 'Too large'],
  [400, '{"error":{"code":1}}', 'Upload failed (400)'],
  [500, '<html>', 'Upload failed (500)'],
  [200, '{}', 'Upload returned no URL'],
])('fails on %i %s', async (status, body, message) => {
  await expect(send(status, body)).rejects.toThrow(message);
});
