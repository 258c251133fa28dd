import { offeredActions } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';

export const useOfferedActions = (detail: HoldingDetail) => offeredActions(detail, useWorkspaceAccess());
