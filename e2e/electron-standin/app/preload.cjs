const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('api', {
  call: (channel, value) => ipcRenderer.invoke(channel, value),
  count(listener) {
    ipcRenderer.on('number', (_event, n, bytes) => listener(n, bytes));
    ipcRenderer.send('count');
  },
  onLaunched: (listener) => ipcRenderer.on('launched', (_event, ...args) => listener(...args)),
});
