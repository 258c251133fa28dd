/** The start of a key. Where the service names none, there is nothing to draw. */
export function KeyChip({ children }: { children: string }) {
  return children && <code className="rounded-sm bg-muted px-1.5 py-1 font-mono text-xs">{children}</code>;
}
