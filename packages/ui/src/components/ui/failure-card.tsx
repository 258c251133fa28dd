import { TriangleAlert } from 'lucide-react';
import { EmptyState, type EmptyStateProps } from './empty-state.tsx';

/** Stands where a read that failed would have been drawn. */
export function FailureCard(props: Pick<EmptyStateProps, 'title' | 'description' | 'action'>) {
  return <EmptyState role="alert" variant="card" tone="destructive" icon={TriangleAlert} {...props} />;
}
