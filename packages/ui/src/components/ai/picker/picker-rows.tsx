import type { ModelOption, ProviderOption } from '@orvelle/ai/model-option.ts';
import { pickerDescriptionId } from '@orvelle/app-core/chat/models/provider-panes.ts';
import { Star } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { bringIntoView } from '../../../lib/motion.ts';
import { Badge } from '../../ui/badge.tsx';
import { ProviderGlyph } from '../providers/provider-glyph.tsx';

const rowTone = (selected: boolean) => (selected ? 'bg-accent text-accent-foreground' : 'hover:bg-muted');

interface RowProps {
  /** Unique to the picker, for the ids of the row's descriptions. */
  scope: string;
  selected: boolean;
  /** Makes the row lower, for a small host. */
  dense?: boolean;
  onSelect(): void;
}

interface PickerProviderRowProps extends RowProps {
  provider: ProviderOption;
  subline: string;
  connectedBadge: string;
}

/**
 * A screen reader hears the badge and the second line as descriptions of the button. They are hidden only to
 * keep them out of its name.
 */
export function PickerProviderRow(props: PickerProviderRowProps) {
  const { provider, scope, subline, selected } = props;
  const badgeId = provider.connected && pickerDescriptionId(scope, 'pbadge', provider.id);
  const sublineId = subline && pickerDescriptionId(scope, 'psub', provider.id);
  return (
    <button
      type="button"
      ref={selected ? bringIntoView : undefined}
      aria-describedby={[badgeId, sublineId].filter(Boolean).join(' ') || undefined}
      aria-pressed={selected}
      onClick={props.onSelect}
      className={cx(
        'focus-ring squircle flex w-full scroll-my-8 items-center text-left',
        props.dense ? 'h-10 gap-2.5 px-2' : 'h-12 gap-3.5 px-3',
        !provider.connected && 'text-muted-foreground',
        rowTone(selected),
      )}
    >
      <ProviderGlyph
        provider={provider}
        className={cx(selected && 'bg-card text-foreground', !provider.connected && 'opacity-60')}
      />
      <span className="grid min-w-0 flex-1">
        <span className="flex min-w-0 items-baseline justify-between gap-2">
          <span className={cx('truncate', provider.connected && 'font-medium')}>{provider.name}</span>
          {badgeId && (
            <span aria-hidden id={badgeId} className="text-xs text-primary">
              {props.connectedBadge}
            </span>
          )}
        </span>
        {sublineId && (
          <span aria-hidden id={sublineId} className="truncate text-xs text-muted-foreground">
            {subline}
          </span>
        )}
      </span>
    </button>
  );
}

interface PickerModelRowProps extends RowProps {
  model: ModelOption;
  isCurrent: boolean;
  showYourKey: boolean;
  yourKeyBadge: string;
  recommendedBadge: string;
  currentBadge: string;
  favorite: ReactNode;
}

export function PickerModelRow(props: PickerModelRowProps) {
  const { model, scope, selected } = props;
  const name = model.label || model.modelId;
  const badges = (
    [
      { kind: 'mkey', text: props.showYourKey && props.yourKeyBadge, variant: 'outline' },
      { kind: 'mrec', text: model.recommended && props.recommendedBadge, variant: 'outline' },
      { kind: 'mcur', text: props.isCurrent && props.currentBadge, variant: 'secondary' },
    ] as const
  )
    .filter(({ text }) => text)
    .map((badge) => ({ ...badge, id: pickerDescriptionId(scope, badge.kind, model.key) }));

  return (
    <li className={cx('squircle relative', rowTone(selected))}>
      <button
        type="button"
        ref={selected ? bringIntoView : undefined}
        aria-describedby={badges.map(({ id }) => id).join(' ') || undefined}
        aria-pressed={selected}
        onClick={props.onSelect}
        className={cx(
          'focus-ring squircle flex w-full scroll-my-2 items-center gap-2 text-left',
          props.dense ? 'h-7 px-2' : 'h-9 px-3',
          props.favorite && 'pr-10',
        )}
      >
        <span className={cx('flex-1 truncate', selected && 'font-medium')}>{name}</span>
        {badges.map(({ id, text, variant }) => (
          <Badge
            key={id}
            aria-hidden
            id={id}
            variant={variant}
            className={cx('h-5 px-2', selected && 'bg-card')}
          >
            {text}
          </Badge>
        ))}
      </button>
      {props.favorite}
    </li>
  );
}

interface FavoriteToggleProps {
  favorited: boolean;
  onToggle(): void;
  addLabel: string;
  removeLabel: string;
}

/** It lies over the row's button and not in it, so no press on it selects the model. */
export function FavoriteToggle({ favorited, onToggle, addLabel, removeLabel }: FavoriteToggleProps) {
  const label = favorited ? removeLabel : addLabel;
  return (
    <button
      type="button"
      role="switch"
      aria-checked={favorited}
      aria-label={label}
      title={label}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onToggle}
      className={cx(
        'focus-ring absolute inset-y-0 right-1.5 my-auto grid size-7 place-items-center rounded-md',
        favorited ? 'text-primary' : 'text-muted-foreground/70 hover:text-foreground',
      )}
    >
      <Star className={cx('size-4', favorited && 'fill-current')} />
    </button>
  );
}
