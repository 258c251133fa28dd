import { type SeededWorkspace, seededWorkspaces } from '../people.ts';
import type { Deps } from '../request-context.ts';
import { tellHousehold } from './seed/household.ts';
import { tellLargeBook } from './seed/large-book.ts';
import { tellFirm, tellPersonal } from './seed/small-books.ts';
import { createStory, type Story } from './seed/story.ts';
import { openStore } from './store.ts';

/** Writes the book of each of `seededWorkspaces`, once for a database, inside the seeding transaction. */
export function seedBooks({ database, clock }: Deps, { largeBookSize }: { largeBookSize: number }) {
  const store = openStore(database);
  for (const { id, book, ownerId } of seededWorkspaces) {
    const tellers: Record<SeededWorkspace['book'], (story: Story) => void> = {
      household: tellHousehold,
      firm: tellFirm,
      personal: (story) => tellPersonal(story, ownerId),
      large: (story) => tellLargeBook(story, largeBookSize),
      empty: () => {},
    };
    store.changeSetup(id, { baseCurrency: 'EUR' });
    const story = createStory(clock.today());
    tellers[book](story);
    story.writeTo(store, id);
  }
}
