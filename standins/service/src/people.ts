import { personalSlug } from '@orvelle/utils/helpers/slugs.ts';
import type { Role } from './request-context.ts';

export interface Person {
  id: string;
  name: string;
  email: string;
  /** What there is to see as this person. The approval page shows it. */
  about: string;
  isOnboarded: boolean;
  isOperator: boolean;
  personalWorkspaceId: string;
  /** The workspace in which the first session begins. */
  homeWorkspaceId: string;
}

export interface SeededWorkspace {
  id: string;
  name: string;
  slug: string;
  book: 'household' | 'firm' | 'personal' | 'large' | 'empty';
  ownerId: string;
  /** Everybody but the owner, by user id. */
  guests: Record<string, Role>;
}

export const HOUSEHOLD_ID = 'workspace-lindqvist';
export const FIRM_ID = 'workspace-ahlberg';

const person = (id: string, name: string, email: string, about: string, rest?: Partial<Person>): Person => ({
  id,
  name,
  email,
  about,
  isOnboarded: true,
  isOperator: false,
  personalWorkspaceId: `workspace-${id}`,
  homeWorkspaceId: `workspace-${id}`,
  ...rest,
});

const inHousehold = { homeWorkspaceId: HOUSEHOLD_ID };

/** A person's key is also their user id. */
export const people = {
  nora: person('nora', 'Nora Lindqvist', 'nora@lindqvist.example', 'Owns the household', inHousehold),
  jonas: person('jonas', 'Jonas Lindqvist', 'jonas@lindqvist.example', 'Edits the household', inHousehold),
  maja: person('maja', 'Maja Ahlberg', 'maja@ahlberg-revision.example', 'Views the household', inHousehold),
  emil: person('emil', 'Emil Sandberg', 'emil@sandberg.example', 'An empty book'),
  vera: person('vera', 'Vera Castellan', 'vera@castellan.example', 'A very large book'),
  theo: person('theo', 'Theo Marsh', 'theo@marsh.example', 'Not yet onboarded', { isOnboarded: false }),
  olga: person('olga', 'Olga Reinholt', 'olga@orvelle.example', 'An operator', { isOperator: true }),
};

export type PersonId = keyof typeof people;

export const seededPerson = (userId: string) => Object.values(people).find(({ id }) => id === userId);

const PERSONAL_BOOKS: Record<string, SeededWorkspace['book']> = {
  nora: 'personal',
  jonas: 'personal',
  maja: 'personal',
  vera: 'large',
};

export const seededWorkspaces: SeededWorkspace[] = [
  ...Object.values(people).map(
    ({ id, personalWorkspaceId }): SeededWorkspace => ({
      id: personalWorkspaceId,
      name: 'Personal',
      slug: personalSlug(id),
      book: PERSONAL_BOOKS[id] ?? 'empty',
      ownerId: id,
      guests: {},
    }),
  ),
  {
    id: HOUSEHOLD_ID,
    name: 'Lindqvist household',
    slug: 'org-5f1c0a7be342',
    book: 'household',
    ownerId: people.nora.id,
    guests: { [people.jonas.id]: 'admin', [people.maja.id]: 'member' },
  },
  {
    id: FIRM_ID,
    name: 'Ahlberg Revision',
    slug: 'org-9d24e6b01c78',
    book: 'firm',
    ownerId: people.maja.id,
    guests: {},
  },
];
