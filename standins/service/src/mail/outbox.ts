import { config } from '@orvelle/config/app-config.ts';
import type { MailLog } from './mail-log.ts';

const KINDS = {
  welcome: { template: 'welcome', subject: `Welcome to ${config.siteName}` },
  'password-reset': { template: 'password-reset', subject: 'Reset your password' },
  invitation: { template: 'organization-invitation', subject: 'You are invited to a workspace' },
};

export interface Mail {
  to: string;
  kind: keyof typeof KINDS;
  /** The token that the mail's link would carry. */
  token?: string;
}

export type Outbox = ReturnType<typeof createOutbox>;

/** Nothing leaves this machine: mail is kept here, where the control route can read it. */
export function createOutbox(log: MailLog) {
  const kept: Mail[] = [];
  return {
    kept,
    push(mail: Mail) {
      kept.push(mail);
      log.record({ to: mail.to, ...KINDS[mail.kind] });
    },
  };
}
