import { product } from '@orvelle/config/product.ts';
import { folded } from '@orvelle/wealth/normalize.ts';
import type { WealthExportRequest } from '@orvelle/wealth/wire/settings.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readQuery } from '../read-request.ts';
import type { ServiceEnv } from '../request-context.ts';
import { type RecordSources, wholeRecordOf } from './record.ts';
import { recordAsCsv } from './record-csv.ts';

const exportQuery: z.ZodType<WealthExportRequest> = z.object({ format: z.enum(['json', 'csv']) });

/** Mounted at /api/wealth/export. Every role may take the record away. */
export const exportRoutes = (sources: RecordSources) =>
  new Hono<ServiceEnv>().get('/', (c) => {
    const { format } = readQuery(c, exportQuery);
    const { id, name } = c.var.workspace;
    const record = wholeRecordOf(sources, id);
    const fileName = folded(`${product.name}-${name}-${record.exportedOn}`).replace(/[^a-z0-9]+/g, '-');
    const body =
      format === 'csv' ? recordAsCsv(record) : JSON.stringify({ workspace: name, ...record }, null, 2);
    return c.body(body, 200, {
      'content-type': `${format === 'csv' ? 'text/csv' : 'application/json'}; charset=utf-8`,
      'content-disposition': `attachment; filename="${fileName}.${format}"`,
    });
  });
