import type { FilesSeam } from '../seams/seam-types.ts';

export const browserFilePicker = (): FilesSeam => ({
  pick: ({ accept }) =>
    new Promise((resolve) => {
      const input = Object.assign(document.createElement('input'), { type: 'file', accept: accept.join() });
      input.addEventListener('change', () => resolve([...(input.files ?? [])]));
      input.addEventListener('cancel', () => resolve([]));
      input.click();
    }),
});
