import type { ModelSelection } from '@orvelle/ai/model-option.ts';
import type { ModelOptions } from '@orvelle/app-core/chat/models/model-options.ts';
import type { ProviderGroupLabels } from '@orvelle/app-core/chat/models/provider-panes.ts';
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useWrite } from '../../../hooks/use-write.ts';
import { Button } from '../../ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../ui/dialog.tsx';
import { type ModelPickerLabels, resolvePickerLabels } from '../chat-labels.ts';
import { ModelPane, type ModelPaneOptions, ProviderPane } from './picker-panes.tsx';
import { type ModelChoiceInputs, useModelChoice } from './use-model-choice.ts';

/** The words that all pickers of one host share. */
export interface PickerWords {
  groupLabels?: ProviderGroupLabels;
  pickerLabels?: Partial<ModelPickerLabels>;
}

export interface ModelPickerProps extends ModelChoiceInputs, ModelPaneOptions, PickerWords {
  onOpenChange(open: boolean): void;
  /** The dialog closes once this has settled. If it fails, the dialog stays and the host says why. */
  onSet(selection: ModelSelection): unknown;
  onOpen?(): void;
  /** Also called while the picker is closed, so that the current model's name is loaded before it opens. */
  onActiveProviderChange?(providerId: string | null): void;
  title?: string;
  subtitle?: string;
  cta?: string;
}

/** The properties of a picker that come from the available models and from the stored choice. */
export function rosterProps(options: ModelOptions, selection: ModelSelection | null, effort?: string | null) {
  return {
    providers: options.providers,
    modelsFor: options.modelsFor,
    loading: options.loading,
    onActiveProviderChange: options.discover,
    onOpen: options.reload,
    current: selection && effort ? { ...selection, effort } : selection,
  };
}

/** The one dialog in which a model is chosen. It fetches nothing. */
export function ModelPicker(props: ModelPickerProps) {
  const { open, onOpenChange, onActiveProviderChange } = props;
  const { title = 'Set model', subtitle = 'Choose a provider and model.', cta = 'Set' } = props;
  const labels = resolvePickerLabels(props.pickerLabels);
  const choice = useModelChoice(props, labels.builtinNote !== '');
  const write = useWrite({ open, onOpenChange });
  const filter = useRef<HTMLInputElement>(null);
  const { selection } = choice;

  // Pickers may share one list of models, which knows only the pane that was reported last. So a closed
  // picker reports in a layout effect, and the open one after it, in an effect.
  const paneId = choice.paneId || null;
  useLayoutEffect(() => {
    if (!open) onActiveProviderChange?.(paneId);
  }, [open, paneId, onActiveProviderChange]);
  useEffect(() => {
    if (open) onActiveProviderChange?.(paneId);
  }, [open, paneId, onActiveProviderChange]);

  const reportOpening = useEffectEvent(() => props.onOpen?.());
  useEffect(() => {
    if (open) reportOpening();
  }, [open]);

  const handleSet = () =>
    write
      .run(async ({ close }) => {
        if (!selection) return;
        await props.onSet(selection);
        close();
      })
      .catch((error) => console.error('The model was not set', error));

  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent
        className="h-152 max-w-3xl gap-0 overflow-hidden p-0 *:shrink"
        initialFocus={() => filter.current ?? true}
      >
        <DialogHeader className="p-6 pb-5">
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{subtitle}</DialogDescription>
        </DialogHeader>
        <div className="flex min-h-0 flex-1 border-y">
          <ProviderPane choice={choice} labels={labels} groupLabels={props.groupLabels} />
          <ModelPane
            key={props.favoritesNamespace}
            {...props}
            choice={choice}
            labels={labels}
            filterRef={filter}
          />
        </div>
        <DialogFooter className="static m-0 flex-row justify-end border-0 px-6 py-4">
          <Button variant="ghost" onClick={() => onOpenChange(false)}>
            {labels.cancelLabel}
          </Button>
          <Button loading={write.isBusy} disabled={!selection} onClick={handleSet}>
            {cta}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
