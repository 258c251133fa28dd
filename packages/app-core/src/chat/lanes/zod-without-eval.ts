import { config } from 'zod';

// Else the first schema probes `eval`, which the page's policy forbids and reports.
config({ jitless: true });
