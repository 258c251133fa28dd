import { readSupportIdentity } from './identity.ts';
import { startSupportWidget } from './widget.ts';

startSupportWidget(readSupportIdentity(location.hash), false);
