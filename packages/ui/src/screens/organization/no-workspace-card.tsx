import { useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { Building2 } from 'lucide-react';
import { Button } from '../../components/ui/button.tsx';
import { EmptyState } from '../../components/ui/empty-state.tsx';

export function NoWorkspaceCard({ action, ...state }: { title: string; action: string; surface?: string }) {
  const { push } = useNavigationSeam();
  const button = (
    <Button variant="outline" onClick={() => push('/dashboard')}>
      {action}
    </Button>
  );
  return <EmptyState {...state} variant="card" icon={Building2} action={button} />;
}
