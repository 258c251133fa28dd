let text = '';

/** The host's own, apart from the one that pages copy to and paste from. */
export const clipboard = {
  readText: async () => text,
  writeText: async (value: string) => {
    text = value;
  },
  clear() {
    text = '';
  },
};
