export interface Person {
  id: string;
  name: string;
  email: string;
  role: 'Admin' | 'User';
  holdings: number;
}

const FIRST_NAMES = [
  'Nora',
  'Jonas',
  'Maja',
  'Elin',
  'Oskar',
  'Amira',
  'Theo',
  'Ines',
  'Ravi',
  'Greta',
  'Luca',
];
const LAST_NAMES = ['Lindqvist', 'Ahlberg', 'Okafor', 'Brandt', 'Moreau', 'Haddad', 'Novak', 'Silva', 'Berg'];

export const PEOPLE: Person[] = Array.from({ length: 94 }, (_, index) => {
  const first = FIRST_NAMES[index % FIRST_NAMES.length];
  const last = LAST_NAMES[index % LAST_NAMES.length];
  return {
    id: `person-${index}`,
    name: `${first} ${last}`,
    email: `${first}@${last}.example`.toLowerCase(),
    role: index % 7 === 0 ? 'Admin' : 'User',
    holdings: (index * 37 + 12) % 113,
  };
});
