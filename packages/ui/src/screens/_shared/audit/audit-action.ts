/** Any key the service writes can be shown, so none is translated. */
export const formatAction = (action: string) => action.replaceAll('_', ' ').replaceAll('.', ' - ');

export function getActionBadgeVariant(action: string) {
  if (/deleted|banned/.test(action)) return 'destructive';
  return /login|added|set/.test(action) ? 'default' : 'secondary';
}
