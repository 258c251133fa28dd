// Function calls between two script worlds of one document. The worlds share the DOM but no objects: the detail of a
// CustomEvent sent on a common node arrives in the other world as a structured clone, and at once, so a call can return
// a value. Functions and promises can't be cloned: they travel as numbers and become stubs on the other side.

type Hole = [path: string[], kind: 'function' | 'promise', id: number];
type Packed = { value: unknown; holes: Hole[] };
type Fn = (...args: any[]) => unknown;

/** Gives back a function that calls the other side's root function. Only functions handed over can be called at all. */
export function link(port: EventTarget, here: string, there: string, root?: Fn): Fn {
  const dispatch = port.dispatchEvent.bind(port); // taken now: the page may replace them later
  const Message = CustomEvent;
  const lent = new Map<number, Fn>();
  const once = new WeakSet<Fn>();
  let lastId = 0;
  let reply: { error?: unknown; result?: Packed } | undefined;
  if (root) lent.set(0, root);

  const lend = (fn: Fn) => {
    const id = ++lastId;
    lent.set(id, once.has(fn) ? (...args) => (lent.delete(id), fn(...args)) : fn);
    return id;
  };
  const single = (fn: Fn) => (once.add(fn), fn);

  function pack(input: unknown): Packed {
    const holes: Hole[] = [];
    const copies = new Map<object, object>();
    const path: string[] = [];
    const walk = (v: any): unknown => {
      if (typeof v === 'function') return void holes.push([[...path], 'function', lend(v)]);
      if (v instanceof Promise) {
        const wait = (settle: Fn) =>
          void v.then(
            (value) => settle(true, value),
            (error) => settle(false, error),
          );
        return void holes.push([[...path], 'promise', lend(single(wait))]);
      }
      if (!Array.isArray(v) && Object.prototype.toString.call(v) !== '[object Object]') return v;
      let copy: any = copies.get(v);
      if (!copy) {
        copies.set(v, (copy = Array.isArray(v) ? [] : {}));
        for (const key of Object.keys(v)) {
          path.push(key);
          copy[key] = walk(v[key]);
          path.pop();
        }
      }
      return copy;
    };
    return { value: walk(input), holes };
  }

  function unpack({ value, holes }: Packed): any {
    const box = { value };
    for (const [path, kind, id] of holes) {
      let at: any = box;
      let key = 'value';
      for (const step of path) {
        at = at[key];
        key = step;
        if (!Object.hasOwn(at, key)) throw new Error('An object could not be cloned.'); // never reach a prototype
      }
      at[key] =
        kind === 'function'
          ? (...args: unknown[]) => call(id, args)
          : new Promise((resolve, reject) => call(id, [single((done, v) => (done ? resolve : reject)(v))]));
    }
    return box.value;
  }

  function call(id: number, args: unknown[]): unknown {
    reply = undefined;
    dispatch(new Message(there, { detail: { id, args: pack(args) } }));
    const answer = reply as { error?: unknown; result?: Packed } | undefined; // calls made meanwhile have ended before
    if (!answer) throw new Error('An object could not be cloned.');
    if (answer.result) return unpack(answer.result);
    throw answer.error;
  }

  port.addEventListener(here, (event) => {
    const { id, args } = (event as CustomEvent<{ id: number; args: Packed }>).detail;
    let detail: typeof reply;
    try {
      detail = { result: pack(lent.get(id)!(...unpack(args))) };
    } catch (error) {
      detail = { error };
    }
    dispatch(new Message(`${there}:reply`, { detail }));
  });
  port.addEventListener(`${here}:reply`, (event) => {
    reply = (event as CustomEvent).detail;
  });

  return (...args) => call(0, args);
}
