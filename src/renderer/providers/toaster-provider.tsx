import { useTheme } from '@orvelle/app-core/theme/theme-context.ts';
import { Toaster } from '@orvelle/ui/components/ui/toaster.tsx';

export function ToasterProvider() {
  return <Toaster theme={useTheme().resolvedTheme} />;
}
