/** One call to the hosted service. The page names a path, never an origin. */
export interface BackendRequest {
  method: string;
  path: string;
  headers: Record<string, string>;
  body?: string;
}

/** Any HTTP status is an ordinary answer; only a transport failure rejects the call. */
export interface BackendResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: string;
}

/** All that the page can ask of the host. */
export interface NativeApi {
  platform: NodeJS.Platform;
  backend: {
    request(init: BackendRequest): Promise<BackendResponse>;
  };
}
