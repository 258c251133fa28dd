import { pageStorage, windowStorage } from '@orvelle/app-core/lib/page-storage.ts';
import { useWealthHost, type WealthStorage } from './host.tsx';

export const useWealthStorage = () => useWealthHost().storage;

export const browserWealthStorage = (): WealthStorage => ({
  read: pageStorage.getItem,
  write: pageStorage.setItem,
  remove: pageStorage.removeItem,
  keys() {
    try {
      return Object.keys(windowStorage() ?? {});
    } catch {
      return [];
    }
  },
});
