/** The masked form of an API key. */
export function KeyChip({ children }: { children: string }) {
  return <code className="rounded-sm bg-muted px-1.5 py-1 font-mono text-xs">{children}</code>;
}
