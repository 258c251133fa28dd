import { Button } from '@orvelle/ui/components/ui/button.tsx';

/** Its texts are fixed English: the translations may be exactly what failed. */
export function LastResortPage() {
  return (
    <main className="flex min-h-[calc(100dvh-var(--window-title-bar-height,0px))] flex-col items-center justify-center bg-background p-6 text-center">
      <div role="alert">
        <h1 className="text-lg font-semibold">Something went wrong</h1>
        <p className="mt-1.5 text-sm text-muted-foreground">Please reload the app to continue.</p>
      </div>
      <Button className="mt-6" onClick={() => location.reload()}>
        Reload
      </Button>
    </main>
  );
}
