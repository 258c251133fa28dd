import { type ApiRoutes, apiAnswers } from '@orvelle/app-core/api/api-routes.ts';
import { createApiClient } from '@orvelle/app-core/api/create-api-client.ts';
import { authFetch } from './backend/auth-fetch.ts';
import { clientConfig } from './config.ts';

export const api = createApiClient<ApiRoutes>(clientConfig.apiUrl, authFetch, apiAnswers);
