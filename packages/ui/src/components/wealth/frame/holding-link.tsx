import { holdingHref, Link } from '../navigation.tsx';

/** A holding's name at the head of a row, cut short when it is long. */
export function HoldingLink({ holdingId, name, id }: { holdingId: string; name: string; id?: string }) {
  return (
    <Link
      id={id}
      href={holdingHref(holdingId)}
      title={name}
      className="block w-fit max-w-full truncate rounded-xs font-medium underline-offset-4 hover:underline"
    >
      {name}
    </Link>
  );
}
