// node -r ./standins/electron/register.cjs dist/main/index.cjs: from here on `electron` is the stand-in, for require and import.
const Module = require('node:module');
const { join } = require('node:path');
const { pathToFileURL } = require('node:url');

const standin = join(__dirname, '../../dist/electron-standin/index.cjs');
const isElectron = (name) => /^electron(\/main)?$/.test(name);

const resolve = Module._resolveFilename;
Module._resolveFilename = function (name, ...rest) {
  return isElectron(name) ? standin : resolve.call(this, name, ...rest);
};
Module.registerHooks({
  resolve: (name, context, next) =>
    isElectron(name)
      ? { url: pathToFileURL(standin).href, format: 'commonjs', shortCircuit: true }
      : next(name, context),
});
