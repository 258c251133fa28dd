// Runs before each file of page tests.
import { configure } from '@testing-library/react';

// How long `findBy…` and `waitFor` wait. Only failing tests wait that long, so it can be long enough for a busy
// machine.
configure({ asyncUtilTimeout: 120_000 });
