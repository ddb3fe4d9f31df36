// Puppets are written in Art/Puppets/NAME.xml, with sprites of one atlas.
#include "../AtlasSource.h"
#include "../Bake.h"
#include "Puppet.h"

namespace {

// Maps the id of each <svg> directly below the atlas's root to its size. A missing width or height
// counts as 0, and of two equal ids the later one wins.
Puppets::SpriteSizes ReadSpriteSizes(const std::filesystem::path& assets, const std::filesystem::path& atlas) {
    const pugi::xml_document document = ReadAtlasSource(assets, atlas);
    Puppets::SpriteSizes sizes;
    for (const pugi::xml_node sprite : document.document_element().children("svg"))
        sizes[sprite.attribute("id").value()] = {sprite.attribute("width").as_double(),
                                                 sprite.attribute("height").as_double()};
    return sizes;
}

}  // namespace

// Makes one job for each XML file in the folder, or none if the folder doesn't exist.
std::vector<Job> FindPuppetJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto folder = bake.assets / "Art/Puppets";
    if (!std::filesystem::exists(folder)) return jobs;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".xml") continue;
        pugi::xml_document document;
        // This early look is for the atlas name, which decides the inputs. The text is read again
        // when the job runs.
        document.load_file(entry.path().c_str());
        const std::string name = entry.path().stem().string(),
                          atlas = document.document_element().attribute("atlas").as_string("Characters");
        const auto sprites = bake.assets / "Art/Atlases" / (atlas + ".svg"),
                   output = bake.resources / "Puppets" / (name + ".skel");
        // The sprites' sizes go into the output, so a change to the atlas has to bake the puppet
        // again, too.
        std::vector inputs = AtlasInputs(bake.assets, sprites);
        inputs.push_back(entry.path());
        jobs.push_back({.name = "Art/Puppets/" + name + ".xml",
                        .inputs = std::move(inputs),
                        .outputs = {output},
                        .run = [=, source = entry.path()] {
                            // Runs after the loop has moved on, so everything it uses is captured
                            // by value, `bake` included.
                            WriteFile(output, Puppets::Compile(ReadFile(source), ReadSpriteSizes(bake.assets, sprites),
                                                               "Atlases/" + atlas));
                        }});
    }
    return jobs;
}
