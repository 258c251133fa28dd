/**
 * Whether this process was started as an application, which `register.cjs` does. A unit test that only imports this
 * module has signals, a parent and a life of its own.
 */
export const isApplication = process.type === 'browser';

/** Whether a test has forked the application: it sees what no page shows, and plays the person there. */
export const isWatched = isApplication && process.send !== undefined;

export const isHeadless = process.env.STANDIN_HEADLESS
  ? process.env.STANDIN_HEADLESS === '1'
  : process.platform === 'linux' && !process.env.DISPLAY;
