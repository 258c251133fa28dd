import { useWealthHost } from './host.tsx';

export const useWorkspace = () => useWealthHost().useWorkspace();
