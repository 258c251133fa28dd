import { classifyDevice, type DeviceClass } from '@orvelle/utils/helpers/user-agent.ts';
import { type LucideIcon, Monitor, Smartphone, Tablet } from 'lucide-react';

const DEVICE_ICONS: Record<DeviceClass, LucideIcon> = {
  mobile: Smartphone,
  tablet: Tablet,
  desktop: Monitor,
};

export const getDeviceIcon = (userAgent?: string | null): LucideIcon =>
  DEVICE_ICONS[classifyDevice(userAgent)];
