/*
 * Tests the container with scores, a game that needs two of them and an evening that needs the
 * game and a score. Each number makes Score a class of its own, so the points tell which producer
 * was used. Other tests cover choices and brought objects, the text of failures, cycles and the
 * limit on depth. Failures are often provoked twice, to show that the first left the container
 * usable.
 */
#include "boot/DIContainer.h"

#include "boot/BuilderOf.h"
#include "boot/SystemBuilder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::StartsWith;

template <class T>
using Argument = DIContainer::Argument<T>;

struct IScore {
    virtual ~IScore() = default;
    virtual int Points() const = 0;
};
template <int points>
struct Score final : IScore {
    int Points() const override { return points; }
};
// Both arguments have the same type, so only their names let a choice aim at one of them.
struct Game {
    Game(std::shared_ptr<IScore> score, std::shared_ptr<IScore> best) : score(score), best(best) {}
    std::shared_ptr<IScore> score, best;
};
struct Evening {
    Evening(std::shared_ptr<Game> game, std::shared_ptr<IScore> score) : game(game), score(score) {}
    std::shared_ptr<Game> game;
    std::shared_ptr<IScore> score;
};
struct ScoreSystem {
    std::shared_ptr<IScore> score;
    std::shared_ptr<std::string> text;
};
template <int points>
struct ScoreSystemBuilder final : SystemBuilder<ScoreSystem> {
    // The text is offered by type but left null, which a direct request must bear.
    ScoreSystem Build() { return {std::make_shared<Score<points>>(), nullptr}; }
};

// The arguments are given in the order of the constructor's parameters, with the names that
// choices and messages use.
const auto game = DIContainer::ClassOf<Game>(Argument<IScore>{"score"}, Argument<IScore>{"best"});
const auto evening = DIContainer::ClassOf<Evening>(Argument<Game>{"game"}, Argument<IScore>{"score"});
template <int points>
const auto score = DIContainer::ClassOf<Score<points>, IScore>();

// Returns the message of the expected failure. A different exception passes through to the test,
// and no exception at all is recorded as a failure with an empty text.
template <class Failure = ResolveException>
std::string TextOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const Failure& error) {
        return error.what();
    }
    ADD_FAILURE() << "nothing was thrown";
    return {};
}

struct Deep {};
struct TooDeep {};
// A hundred classes, of which each needs the next, with these two at the top. They differ by nothing but their keys.
std::vector<DIContainer::Producer> MakeChain() {
    // Keys are told apart by address, so equal contents don't matter. They are static because the
    // producers returned keep pointers to them.
    static const std::vector<TypeKey> links(100, TypeKey{"Link", false});
    std::vector<const TypeKey*> keys;
    for (const TypeKey& link : links) keys.push_back(&link);
    keys.insert(keys.end(), {&keyOf<Deep>, &keyOf<TooDeep>});
    std::vector<DIContainer::Producer> chain;
    const TypeKey* next = nullptr;
    for (const TypeKey* key : keys) {
        auto& link = chain.emplace_back(DIContainer::Producer{key, key, false, {}, {key}, {}});
        // The first link needs nothing; each later one needs the link made just before it, so Deep
        // rests on all hundred and TooDeep on Deep.
        if (next) link.injectionsNeeded = {{next, "next"}};
        // Each link makes a Deep object, whatever its key, since only the number of steps matters.
        // The key is copied, as the loop variable is gone when this runs.
        link.construct = [key](auto, BuildResults& made) {
            const auto object = std::make_shared<Deep>();
            made.Add({key, object, {}, &typeid(Deep), object.get()});
        };
        next = key;
    }
    return chain;
}

struct Hen;
struct Egg {
    explicit Egg(std::shared_ptr<Hen>) {}
};
struct Hen {
    explicit Hen(std::shared_ptr<Egg>) {}
};
struct Broken {
    Broken() { Fail("no luck"); }
};

}  // namespace

TEST(DIContainer, MakesEachServiceOnceWithWhatItNeeds) {
    DIContainer container({BuilderOf<ScoreSystemBuilder<7>>()}, {game, evening, score<1>, score<2>});
    EXPECT_THAT(TextOf<Error>([&] { container.Get<Game>(); }), StartsWith("No instance in DI cache for type"));
    EXPECT_THAT(container.GetListOfRemainingSystemBuildersNotBooted(), HasSubstr("ScoreSystemBuilder<7>"));

    const auto tonight = container.Resolve<Evening>();
    // Three producers offer IScore, but only one of them is a builder, so no choice is needed.
    EXPECT_EQ(tonight->score->Points(), 7) << "the builder goes before both classes";
    EXPECT_EQ(tonight->game->best, tonight->score);
    EXPECT_EQ(container.Get<IScore>(), tonight->score);
    // The request also marks the ScoreSystem node as asked for by hand, which the list of cached
    // objects remarks on further down.
    EXPECT_EQ(container.Resolve<std::string>(), nullptr) << "the builder has made none";
    // One node each for ScoreSystem, Game and Evening. The tree below shows ScoreSystem three
    // times, once for each need it fills.
    EXPECT_EQ(container.GetNumberOfCachedObjects(), 3u);
    EXPECT_EQ(container.GetListOfRemainingSystemBuildersNotBooted(), "");
    EXPECT_EQ(container.BuildDependencyGraphAsString(),
              "Evening (Wrapped)\n"
              "  Game (Wrapped)\n"
              "    ScoreSystem (Wrapped)\n"
              "    ScoreSystem (Wrapped)\n"
              "  ScoreSystem (Wrapped)\n");
    EXPECT_THAT(container.GetListOfCachedObjectsAsString(),
                ContainsRegex("ScoreSystem\t[0-9]+\tUnneeded manual resolve\n"));
    EXPECT_THAT(container.GetListOfCachedObjectsAsString(), ContainsRegex("Evening\t[0-9]+\t\n"));

    // Static, because the lambda becomes a plain function pointer and can't capture. The sum is 7
    // + 7 = 14.
    static int points = 0;
    container.ResolveStaticMethod(+[](std::shared_ptr<IScore> score, std::shared_ptr<Game> game) {
        points = score->Points() + game->score->Points();
    });
    EXPECT_EQ(points, 14);
}

TEST(DIContainer, InjectsWhatItWasTold) {
    DIContainer container({}, {game, evening, score<1>, score<2>});
    EXPECT_THAT(TextOf<AmbiguityException>([&] { container.Resolve<Game>(); }),
                AllOf(StartsWith("Multiple providers of IScore wanted by Game: Possible candidates are:\n"),
                      HasSubstr("Score<1>\n"), HasSubstr("Score<2>\n")));

    // The game's "score" has no choice of its own and falls back to this one, giving 2, while
    // "best" has one and gets 1.
    container.ForAll().WhenInjecting<IScore>().Use<Score<2>>();
    container.For<Game>().WhenInjecting<IScore>("best").Use<Score<1>>();
    const auto brought = std::make_shared<Score<50>>();
    container.For<Evening>().WhenInjecting<IScore>("score").UseObject(brought);
    const auto tonight = container.Resolve<Evening>();
    EXPECT_EQ(tonight->game->score->Points(), 2);
    EXPECT_EQ(tonight->game->best->Points(), 1);
    EXPECT_EQ(tonight->score, brought);
    EXPECT_EQ(container.Resolve<IScore>()->Points(), 2) << "a caller is no evening";

    // This request names no argument, so the choice for "score" doesn't apply and one for the type
    // alone is needed.
    container.For<Evening>().WhenInjecting<IScore>().UseObject(brought);
    EXPECT_EQ((container.ResolveIntoDependantType<IScore, Evening>()), brought);
    // The brought null goes before the class chosen for all, even though a Score<2> has been made
    // already.
    container.ForAll().WhenInjecting<IScore>().UseObject(nullptr);
    EXPECT_EQ(container.Resolve<IScore>(), nullptr);

    // Nothing here makes an IScore, yet the game can be made, because a null brought on purpose
    // counts as an answer.
    DIContainer withoutScores({}, {game});
    withoutScores.ForAll().WhenInjecting<IScore>().UseObject(nullptr);
    EXPECT_EQ(withoutScores.Resolve<Game>()->score, nullptr);
}

TEST(DIContainer, TellsTheWayToWhatIsMissing) {
    DIContainer container({}, {game, evening, DIContainer::ClassOf<Broken>()});
    for (int i = 0; i < 2; ++i) {  // the first failure leaves nothing behind
        const std::string text = TextOf([&] { container.Resolve<Evening>(); });
        // Read from the top, the stack goes from the missing score through Game to the evening
        // that was asked for.
        EXPECT_THAT(text, StartsWith("Unable to resolve IScore wanted by Game\n--Resolve Stack--:\nGame ["));
        EXPECT_THAT(text, HasSubstr("IScore score] <-- <unresolved>\nEvening ["));
        EXPECT_THAT(text, HasSubstr("Game game] <-- Game\nResolving Evening\n"));
    }
    EXPECT_THAT(TextOf<ConstructionException>([&] { container.Resolve<Broken>(); }),
                AllOf(StartsWith("Resolver cannot construct Broken wrapped by (ClassProducer)\n\n--Exception "
                                 "Message--\nno luck\n"),
                      HasSubstr("Resolving Broken\n")));
}

TEST(DIContainer, EndsWhereServicesNeedEachOther) {
    DIContainer container(
        {}, {DIContainer::ClassOf<Hen>(Argument<Egg>{"egg"}), DIContainer::ClassOf<Egg>(Argument<Hen>{"hen"})});
    // The second round gives the same chain only if the first failure has cleared the stack.
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(TextOf<CyclicDependencyException>([&] { container.Resolve<Hen>(); }),
                    StartsWith("Hen --> Egg --> Hen\n"));
    }
    // TooDeep takes 102 steps: itself, Deep and a hundred links. The last finds 101 steps on the
    // stack, which is over the limit. Deep takes 101, and its last finds exactly 100, which is
    // still allowed.
    EXPECT_THAT(TextOf([&] { DIContainer({}, MakeChain()).Resolve<TooDeep>(); }),
                StartsWith("Dependency depth exceeded 100."));
    EXPECT_NE(DIContainer({}, MakeChain()).Resolve<Deep>(), nullptr);
}
