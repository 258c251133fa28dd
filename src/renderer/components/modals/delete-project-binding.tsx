import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { useDeleteProject } from '@orvelle/app-core/projects/project-queries.ts';
import { DeleteProjectModal as SharedModal } from '@orvelle/ui/screens/project/delete-project-modal.tsx';

export function DeleteProjectModal() {
  const { isOpen, data, close } = useModal('delete-project');
  const remove = useDeleteProject();
  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      projectName={data?.projectName ?? null}
      onDelete={async () => (data ? remove(data.projectId) : { outcome: 'failed' })}
    />
  );
}
