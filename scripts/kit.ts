// Serves the page that shows every component, and redraws it when one of them changes.
import { join } from 'node:path';
import { createServer } from 'vite';

const server = await createServer({ configFile: join(import.meta.dirname, '../kit/vite.config.ts') });
await server.listen();
server.printUrls();
