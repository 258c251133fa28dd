const INSPECTOR_ENV_VARS = [
  'BUN_INSPECT',
  'BUN_INSPECT_CONNECT_TO',
  'BUN_INSPECT_NOTIFY',
  'BUN_INSPECT_PRELOAD',
  'NODE_INSPECT_RESUME_ON_START',
];

/** A child of a debugged host would wait for a debugger, or crash on the port that the host has taken. */
export function stripInspectorEnv(env = process.env) {
  for (const name of INSPECTOR_ENV_VARS) delete env[name];
  const options = sanitizeNodeOptions(env.NODE_OPTIONS);
  if (options) env.NODE_OPTIONS = options;
  else delete env.NODE_OPTIONS;
}

function sanitizeNodeOptions(value = ''): string | undefined {
  const kept = value.split(/\s+/).filter((option) => option && !option.startsWith('--inspect'));
  return kept.join(' ') || undefined;
}
