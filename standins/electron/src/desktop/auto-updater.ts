import { EventEmitter } from 'node:events';
import type { FeedURLOptions } from 'electron';

class AutoUpdater extends EventEmitter {
  #feed = '';

  getFeedURL = () => this.#feed;
  setFeedURL({ url }: FeedURLOptions) {
    this.#feed = url;
  }

  /** There is never one: this shell is built where it runs. */
  checkForUpdates() {
    this.emit('checking-for-update');
    setImmediate(() => this.emit('update-not-available'));
  }
  quitAndInstall() {
    this.emit('error', new Error('No update available, can’t quit and install'));
  }
}

export const autoUpdater = new AutoUpdater();
