import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { useSyncExternalStore } from 'react';
import type { Section } from './section.ts';

const sections = Object.entries(
  import.meta.glob<Section>('./sections/*.tsx', { eager: true, import: 'section' }),
).map(([path, section]) => ({ ...section, hash: `#${path.slice('./sections/'.length, -'.tsx'.length)}` }));

function onHashChange(listener: () => void) {
  addEventListener('hashchange', listener);
  return () => removeEventListener('hashchange', listener);
}

export function KitPage() {
  const hash = useSyncExternalStore(onHashChange, () => location.hash);
  const { title, Specimens } = sections.find((section) => section.hash === hash) ?? sections[0]!;
  return (
    <main className="@container/main grid gap-6 p-6">
      <nav className="flex items-center gap-4">
        {sections.map((section) => (
          <a key={section.hash} href={section.hash}>
            {section.title}
          </a>
        ))}
        <Button variant="outline" onClick={() => document.documentElement.classList.toggle('dark')}>
          Toggle theme
        </Button>
      </nav>
      <h1 className="text-xl font-semibold">{title}</h1>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(min(24rem,100%),1fr))] gap-8">
        <Specimens />
      </div>
    </main>
  );
}
