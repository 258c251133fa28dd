import { EventEmitter } from 'node:events';
import { onAction } from '../test-link.ts';

/** Its events (suspend, resume, lock-screen …) come from a test. */
export const powerMonitor = Object.assign(new EventEmitter(), {
  getSystemIdleTime: () => 0,
  getSystemIdleState: () => 'active' as const,
  isOnBatteryPower: () => false,
});

onAction('power', (event: string) => powerMonitor.emit(event));
