export async function orFallback<Value, Fallback>(run: () => Promise<Value>, fallback: Fallback) {
  try {
    return await run();
  } catch {
    return fallback;
  }
}
