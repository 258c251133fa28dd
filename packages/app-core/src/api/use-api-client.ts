import { useApiSeam } from '../seams/seams.tsx';

export const useApiClient = () => useApiSeam().client;

/** Without a trailing slash, for building addresses that are shown or opened outside. */
export const useApiBaseUrl = () => useApiSeam().baseUrl.replace(/\/+$/, '');
