export interface Mail {
  to: string;
  kind: 'welcome' | 'password-reset' | 'invitation';
  /** What the mail's link would carry. */
  token?: string;
}

/** Nothing leaves this machine: mail stays here, where the control route can read it. */
export type Outbox = Mail[];
