const isSwitch = (name: string) => (argument: string) =>
  argument === `--${name}` || argument.startsWith(`--${name}=`);

/** The switches that the application was started with, and those it has added since. */
export const commandLine = {
  hasSwitch: (name: string) => process.argv.some(isSwitch(name)),
  getSwitchValue: (name: string) => process.argv.find(isSwitch(name))?.slice(name.length + 3) ?? '',
  appendSwitch: (name: string, value?: string) =>
    void process.argv.push(value === undefined ? `--${name}` : `--${name}=${value}`),
  appendArgument: (value: string) => void process.argv.push(value),
  removeSwitch(name: string) {
    process.argv = process.argv.filter((argument) => !isSwitch(name)(argument));
  },
};
