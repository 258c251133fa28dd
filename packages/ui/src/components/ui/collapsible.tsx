import { Collapsible as CollapsiblePrimitive } from '@base-ui/react/collapsible';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';

export function Collapsible(props: StyledProps<typeof CollapsiblePrimitive.Root>) {
  return <CollapsiblePrimitive.Root data-slot="collapsible" {...props} />;
}

export function CollapsibleTrigger(props: StyledProps<typeof CollapsiblePrimitive.Trigger>) {
  return <CollapsiblePrimitive.Trigger data-slot="collapsible-trigger" {...props} />;
}

export function CollapsibleContent({ className, ...props }: StyledProps<typeof CollapsiblePrimitive.Panel>) {
  return (
    <CollapsiblePrimitive.Panel
      data-slot="collapsible-content"
      {...props}
      className={cx(
        'h-(--collapsible-panel-height) overflow-y-clip transition-[height] duration-200 ease-out offstage:h-0',
        className,
      )}
    />
  );
}
