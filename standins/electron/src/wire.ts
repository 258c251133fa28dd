// Values between host and preload script as one text, with the types that structured clone keeps.
// A primitive that JSON knows stands for itself; [n] points at the n-th object, so cycles and shared objects survive.
// Bytes are in the text as base64; where the sender has a faster way for many, they're laid aside in `large`.

const VIEWS: (new (buffer: ArrayBuffer) => ArrayBufferView)[] = [
  Uint8Array,
  Int8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
];
const UNCLONABLE = [Promise, WeakMap, WeakSet, WeakRef];
const LARGE = 32 * 1024;
const inNode = typeof Buffer !== 'undefined';

const toBase64 = (bytes: Uint8Array): string =>
  inNode
    ? Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
    : (bytes as any).toBase64();
const fromBase64 = (text: string): ArrayBuffer =>
  inNode ? new Uint8Array(Buffer.from(text, 'base64')).buffer : (Uint8Array as any).fromBase64(text).buffer;

export function encode(value: unknown, large?: Uint8Array[]): string {
  const nodes: unknown[] = [];
  let aside = 0;
  const seen = new Map<object, number>();

  const put = (v: unknown): unknown => {
    switch (typeof v) {
      case 'string':
      case 'boolean':
        return v;
      case 'number':
        return Number.isFinite(v) && !Object.is(v, -0) ? v : ['n', Object.is(v, -0) ? '-0' : String(v)];
      case 'undefined':
        return ['u'];
      case 'bigint':
        return ['b', String(v)];
      case 'object':
        break;
      default:
        throw new Error('An object could not be cloned.');
    }
    if (v === null) return v;
    let at = seen.get(v);
    if (at === undefined) {
      seen.set(v, (at = nodes.push(null) - 1));
      nodes[at] = describe(v);
    }
    return [at];
  };

  const describe = (v: object): unknown[] => {
    if (Array.isArray(v)) return ['Array', Array.from(v, put)];
    if (v instanceof Date) return ['Date', put(v.getTime())];
    if (v instanceof Map) return ['Map', [...v].flat().map(put)];
    if (v instanceof Set) return ['Set', [...v].map(put)];
    if (v instanceof RegExp) return ['RegExp', v.source, v.flags];
    if (v instanceof Error) return ['Error', v.name, v.message, v.stack];
    if (v instanceof ArrayBuffer) return ['Bytes', -1, putBytes(new Uint8Array(v))];
    if (ArrayBuffer.isView(v)) {
      return [
        'Bytes',
        VIEWS.findIndex((type) => v instanceof type),
        putBytes(new Uint8Array(v.buffer, v.byteOffset, v.byteLength)),
      ];
    }
    if (UNCLONABLE.some((type) => v instanceof type)) throw new Error('An object could not be cloned.');
    return ['Object', Object.entries(v).flatMap(([key, item]) => [key, put(item)])];
  };

  const putBytes = (bytes: Uint8Array): unknown => {
    if (!large || bytes.length < LARGE) return toBase64(bytes);
    large.push(bytes);
    return [aside, (aside += bytes.length)];
  };

  const root = put(value);
  return JSON.stringify([root, nodes]);
}

export function decode(text: string, large?: ArrayBuffer): any {
  const [root, nodes] = JSON.parse(text) as [unknown, any[][]];
  const made: unknown[] = [];

  const get = (v: unknown): unknown => {
    if (!Array.isArray(v)) return v;
    const [tag, content] = v;
    if (typeof tag === 'number') return tag in made ? made[tag] : build(tag);
    return tag === 'u' ? undefined : tag === 'b' ? BigInt(content) : Number(content);
  };

  const build = (at: number): unknown => {
    const [type, a, b, c] = nodes[at]!;
    const keep = <T>(v: T): T => ((made[at] = v), v); // before its members are read: one may point back
    switch (type) {
      case 'Array': {
        const list = keep([] as unknown[]);
        for (const item of a) list.push(get(item));
        return list;
      }
      case 'Date':
        return keep(new Date(get(a) as number));
      case 'Map': {
        const map = keep(new Map());
        for (let i = 0; i < a.length; i += 2) map.set(get(a[i]), get(a[i + 1]));
        return map;
      }
      case 'Set': {
        const set = keep(new Set());
        for (const item of a) set.add(get(item));
        return set;
      }
      case 'RegExp':
        return keep(new RegExp(a, b));
      case 'Error':
        return keep(Object.assign(new Error(b), { stack: c }, a === 'Error' ? {} : { name: a }));
      case 'Bytes': {
        const buffer = typeof b === 'string' ? fromBase64(b) : large!.slice(b[0], b[1]);
        return keep(a < 0 ? buffer : new VIEWS[a]!(buffer));
      }
      default: {
        const object = keep({} as Record<string, unknown>);
        for (let i = 0; i < a.length; i += 2) {
          const value = get(a[i + 1]);
          if (a[i] === '__proto__')
            Object.defineProperty(object, a[i], {
              value,
              enumerable: true,
              configurable: true,
              writable: true,
            });
          else object[a[i]] = value;
        }
        return object;
      }
    }
  };
  return get(root);
}
