import { config } from '@orvelle/config/app-config.ts';

export const CHANNELS = [
  {
    key: 'inApp',
    flag: 'channelInApp',
    label: 'form.channel_in_app',
    isOffered: config.notifications.enabled,
  },
  { key: 'email', flag: 'channelEmail', label: 'form.channel_email', isOffered: true },
  { key: 'sms', flag: 'channelSms', label: 'form.channel_sms', isOffered: config.sms.enabled },
] as const;
