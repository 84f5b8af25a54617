/*
 * Holds the sample people in one constant table, keyed by a short lower-case name. The keys are
 * reused as picture file names, as the first part of the example.com addresses and as keys of the
 * id lookup, so renaming one changes all of these. The order counts too: a person's place goes
 * into their phone number and decides whom they follow. For example, `noa` is at index 1, so her
 * number ends in 1101, and putting somebody in before her would shift it. The looks are handed to
 * `portrait` as they stand.
 */
import type { Looks } from './portrait'

/** Those whom the samples are about. The start prints how to sign in as Robin and as the professionals. */
export const people = {
  robin: {
    fullName: 'Robin Ashdown',
    looks: { skin: '#F0C3A0', hair: '#8A4B2A', style: 'short', clothes: '#2F6690', ground: '#A9D6E5' },
  },
  noa: {
    fullName: 'Noa Lindqvist',
    looks: { skin: '#F7D2B6', hair: '#E2B15B', style: 'long', clothes: '#C8553D', ground: '#FBD5C5' },
  },
  amara: {
    fullName: 'Amara Okafor',
    looks: { skin: '#7A4A30', hair: '#1F1512', style: 'curls', clothes: '#F2A541', ground: '#F7C8B4' },
  },
  mateo: {
    fullName: 'Mateo Rivera',
    looks: {
      skin: '#D39B72',
      hair: '#2A1A14',
      style: 'short',
      clothes: '#4F772D',
      ground: '#D8E2B8',
      beard: true,
    },
  },
  leila: {
    fullName: 'Leila Haddad',
    looks: { skin: '#E3B08A', hair: '#5E548E', style: 'scarf', clothes: '#433A72', ground: '#E0D4F0' },
  },
  yusuf: {
    fullName: 'Yusuf Demir',
    looks: {
      skin: '#D9A27A',
      hair: '#241A18',
      style: 'shaved',
      clothes: '#90323D',
      ground: '#F1D6C0',
      beard: true,
    },
  },
  jonas: {
    fullName: 'Jonas Weber',
    looks: {
      skin: '#F3C9AC',
      hair: '#C98B46',
      style: 'short',
      clothes: '#355070',
      ground: '#CFE0F2',
      glasses: true,
    },
  },
  felix: {
    fullName: 'Felix Brandt',
    looks: { skin: '#EFC0A0', hair: '#A3421F', style: 'curls', clothes: '#6B705C', ground: '#E9E4C9' },
  },
  priya: {
    fullName: 'Priya Nair',
    looks: { skin: '#A9683F', hair: '#1B1213', style: 'long', clothes: '#0F8B8D', ground: '#B8E4DC' },
  },
  daniel: {
    fullName: 'Daniel Cho',
    looks: { skin: '#EDC39B', hair: '#17141A', style: 'short', clothes: '#E07A5F', ground: '#F4E3B2' },
  },
  grace: {
    fullName: 'Grace Mbeki',
    looks: { skin: '#5F3823', hair: '#17100E', style: 'bun', clothes: '#D1495B', ground: '#FFD9A0' },
  },
  tomas: {
    fullName: 'Tomás Silva',
    looks: {
      skin: '#C68A5E',
      hair: '#3A2419',
      style: 'curls',
      clothes: '#EDF2F4',
      ground: '#8FC1D4',
      beard: true,
    },
  },
  ivy: {
    fullName: 'Ivy Chen',
    looks: {
      skin: '#F3CFA9',
      hair: '#1D1A22',
      style: 'bob',
      clothes: '#7B9E87',
      ground: '#F6C6D0',
      glasses: true,
    },
  },
  sofia: {
    fullName: 'Sofia Conti',
    looks: { skin: '#EBBE98', hair: '#4A2C1D', style: 'long', clothes: '#3D5A80', ground: '#FCE1C4' },
  },
  marcus: {
    fullName: 'Marcus Reid',
    looks: {
      skin: '#6B4129',
      hair: '#1A1311',
      style: 'shaved',
      clothes: '#F4D35E',
      ground: '#BFD7C6',
      beard: true,
    },
  },
  elif: {
    fullName: 'Elif Kaya',
    looks: { skin: '#E6B48E', hair: '#2B1B17', style: 'bob', clothes: '#9A4C95', ground: '#D7E7F5' },
  },
} satisfies Record<string, { fullName: string; looks: Looks }>

/**
 * The union of the literal keys, 'robin' | 'noa' and so on. It stays that narrow because the table
 * uses `satisfies`; a `Record<string, …>` annotation would widen it to `string`, and a misspelt
 * name in the couples, reviews or stories would then compile.
 */
export type Name = keyof typeof people
