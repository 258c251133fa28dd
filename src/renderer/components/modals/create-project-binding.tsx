import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { useCreateProject } from '@orvelle/app-core/projects/project-queries.ts';
import { CreateProjectModal as SharedModal } from '@orvelle/ui/screens/project/create-project-modal.tsx';

export function CreateProjectModal() {
  const { isOpen, data, close } = useModal('create-project');
  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      onCreate={useCreateProject()}
      onCreated={data?.onCreatedAction}
    />
  );
}
