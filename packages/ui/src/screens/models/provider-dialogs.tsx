import type { ProviderOption } from '@orvelle/ai/model-option.ts';
import { groupProvidersByKind, matchesQuery } from '@orvelle/app-core/chat/models/provider-panes.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useId, useState } from 'react';
import { ProviderGlyph } from '../../components/ai/providers/provider-glyph.tsx';
import { Button } from '../../components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/dialog.tsx';
import { FormDialog, type OpenState } from '../../components/ui/form-dialog.tsx';
import { SaveError } from '../../components/ui/save-error.tsx';
import { SearchField } from '../../components/ui/search-field.tsx';
import { TextField } from '../../components/ui/text-field.tsx';
import { cx } from '../../lib/cx.ts';

interface CatalogProvider extends ProviderOption {
  /** A line under the name. */
  hint?: string;
  disabled?: boolean;
}

interface ProviderCatalogDialogProps extends OpenState {
  /** The providers that have no key yet. */
  providers: readonly CatalogProvider[];
  onConnect(provider: CatalogProvider): void;
}

export function ProviderCatalogDialog({
  providers,
  open,
  onOpenChange,
  onConnect,
}: ProviderCatalogDialogProps) {
  const t = useTranslations('screens.models.catalog');
  const [query, setQuery] = useState('');
  const groups = groupProvidersByKind(
    providers.filter(({ name }) => matchesQuery(name, query)),
    { clis: t('group_clis'), api: t('group_api'), local: t('group_local') },
  );

  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent className="h-140 max-w-lg gap-4 overflow-hidden pb-4 *:shrink">
        <DialogHeader>
          <DialogTitle>{t('add_provider')}</DialogTitle>
          <DialogDescription>{t('catalog_description')}</DialogDescription>
        </DialogHeader>
        <SearchField label={t('search_placeholder')} value={query} onChange={setQuery} />
        <div className="-mx-6 flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-6">
          {groups.length === 0 && (
            <p className="m-auto text-muted-foreground">
              {t(providers.length === 0 ? 'all_connected' : 'catalog_empty')}
            </p>
          )}
          {groups.map((group) => (
            <div key={group.key}>
              <h3 className="pb-1 text-xs text-muted-foreground">{group.label}</h3>
              <ul>
                {group.providers.map((provider) => (
                  <CatalogRow
                    key={provider.id}
                    provider={provider}
                    onConnect={() => open && onConnect(provider)}
                  />
                ))}
              </ul>
            </div>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  );
}

function CatalogRow({ provider, onConnect }: { provider: CatalogProvider; onConnect(): void }) {
  const t = useTranslations('screens.models.catalog');
  const nameId = useId();
  return (
    <li className={cx('flex h-12 items-center gap-3.5', provider.disabled && 'opacity-60')}>
      <ProviderGlyph provider={provider} />
      <span className="grid min-w-0 flex-1 *:truncate">
        <span id={nameId} className="font-medium">
          {provider.name}
        </span>
        {provider.hint && <span className="text-xs text-muted-foreground">{provider.hint}</span>}
      </span>
      <Button
        variant="outline"
        size="sm"
        disabled={provider.disabled}
        aria-describedby={nameId}
        onClick={onConnect}
      >
        {t('connect')}
      </Button>
    </li>
  );
}

interface ConnectDialogProps extends OpenState {
  provider: ProviderOption;
  initialBaseUrl?: string | null;
  saving: boolean;
  error: string | null;
  cancelLabel: string;
  onSaveKey(key: string, baseUrl?: string): void;
}

/** Mount this dialog for one opening only, so that the typed key goes with it. */
export function ConnectDialog(props: ConnectDialogProps) {
  const { provider, saving } = props;
  const t = useTranslations('screens.models');
  const [key, setKey] = useState('');
  const [baseUrl, setBaseUrl] = useState(props.initialBaseUrl ?? '');
  const hasAddress = provider.kind === 'local';

  return (
    <FormDialog
      open={props.open}
      onOpenChange={props.onOpenChange}
      title={provider.name}
      description={t('keys.subtitle')}
      cancelLabel={props.cancelLabel}
      submitLabel={t('catalog.connect')}
      canSubmit={key.trim() !== '' && (!hasAddress || baseUrl.trim() !== '')}
      isBusy={saving}
      onSubmit={() => props.onSaveKey(key.trim(), hasAddress ? baseUrl.trim() : undefined)}
    >
      <TextField
        type="password"
        label={t('keys.key_label')}
        placeholder={t('keys.key_placeholder')}
        disabled={saving}
        value={key}
        onChange={setKey}
      />
      {hasAddress && (
        <TextField
          label={t('catalog.base_url_label')}
          placeholder={t('catalog.base_url_placeholder')}
          hint={t('catalog.base_url_hint')}
          spellCheck={false}
          disabled={saving}
          value={baseUrl}
          onChange={setBaseUrl}
        />
      )}
      <SaveError message={props.error} />
    </FormDialog>
  );
}
